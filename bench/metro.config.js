module.exports = require('../scripts/inPlaceOfApp')('./bench/page')
