module.exports = require('../scripts/inPlaceOfApp')('./phone/entry')
