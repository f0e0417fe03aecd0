type Suggestions = ReadonlyMap<string, readonly string[]>

const suggestionsFrom = (table: Record<string, string>): Suggestions =>
  new Map(Object.entries(table).map(([name, suggestions]) => [name, suggestions.split(', ')]))

/** The categories offered to a new business, by its `tipoNegocio`. */
export const CATEGORY_SUGGESTIONS = suggestionsFrom({
  Abarrotes:
    'Lácteos, Carnes, Frutas y Verduras, Panadería, Bebidas, Snacks, Enlatados, Cereales, Limpieza, Higiene Personal, Congelados, Dulces, Condimentos, Harinas, Aceites',
  Taller:
    'Herramientas Eléctricas, Herramientas Neumáticas, Motores y Bombas, Refacciones, Soldadura, Cables y Conexiones, Consumibles, Accesorios y Mantenimiento, Diagnóstico',
  Electronica:
    'Cables, Cargadores, Audífonos, Bocinas, Adaptadores, Micas, Fundas, Memorias, Baterías, Accesorios Celular, Accesorios Computadora, Gaming, Smart Home, Iluminación LED',
  Farmacia:
    'Medicamentos, Vitaminas, Primeros Auxilios, Cuidado Personal, Bebés, Dermocosméticos, Suplementos, Material de Curación, Higiene Bucal, Oftálmico, Naturistas',
  Ferreteria:
    'Herramientas Manuales, Herramientas Eléctricas, Tornillería, Pintura, Plomería, Electricidad, Cerrajería, Jardinería, Material de Construcción, Adhesivos, Seguridad, Iluminación',
  Libreria:
    'Libros, Revistas, Cómics, Manga, Libros Infantiles, Libros de Texto, Novelas, No Ficción, Arte y Diseño, Autoayuda, Ciencia Ficción, Historia, Biografías, Biblias',
  Papeleria:
    'Cuadernos, Lápices y Plumas, Colores, Papel, Carpetas, Mochilas, Calculadoras, Pegamentos, Tijeras, Reglas, Marcadores, Folders, Etiquetas, Artículos de Arte',
  Restaurante:
    'Entradas, Platos Fuertes, Postres, Bebidas, Bebidas Alcohólicas, Desayunos, Comidas, Cenas, Platillos del Día, Para Niños, Ensaladas, Sopas, Complementos, Promociones',
  Ropa: 'Camisas, Pantalones, Vestidos, Faldas, Zapatos, Accesorios, Ropa Interior, Ropa Deportiva, Chamarras, Bolsas, Cinturones, Sombreros, Joyería, Infantil',
  Otro: 'Categoría 1, Categoría 2, Categoría 3, Categoría 4, Categoría 5',
})

/** The subcategories offered under each category. Some are offered under more than one. */
export const SUBCATEGORY_SUGGESTIONS = suggestionsFrom({
  // Abarrotes
  Lácteos: 'Leche, Yogurt, Crema, Mantequilla, Queso fresco',
  Carnes: 'Res, Cerdo, Pollo, Pescado, Mariscos',
  'Frutas y Verduras': 'Frutas, Verduras, Hortalizas, Legumbres',
  Panadería: 'Pan, Bollería, Pasteles, Galletas',
  Bebidas: 'Refrescos, Jugos, Agua, Bebidas energéticas',
  Snacks: 'Papas fritas, Cacahuates, Galletas saladas, Palomitas',
  Enlatados: 'Atún, Sardinas, Frijoles, Vegetales enlatados',
  Cereales: 'Cereal de caja, Avena, Granola, Barras de cereal',
  Limpieza: 'Detergente, Jabón, Cloro, Desinfectante',
  'Higiene Personal': 'Shampoo, Jabón personal, Pasta dental, Desodorante',
  Congelados: 'Helados, Verduras congeladas, Carnes congeladas, Pizza',
  Dulces: 'Chocolates, Caramelos, Chicles, Gomitas',
  Condimentos: 'Sal, Pimienta, Salsas, Especias',
  Harinas: 'Harina de trigo, Maizena, Harina para hotcakes',
  Aceites: 'Aceite vegetal, Aceite de oliva, Aceite de coco',

  // Taller
  'Herramientas Eléctricas': 'Taladro, Sierra, Rotomartillo, Lijadora',

  // Electronica
  Cables: 'Cable V8, Cable Tipo-C, Cable Lightning, Cable C a C, Cable C a IP, Ethernet',
  Cargadores: 'Cargador V8, Cargador Tipo-C, Cargador Lightning, Cargador Inalámbrico, PowerBank',
  Audífonos:
    'Audífonos In-ear, Audífonos Over-ear, Audífonos Bluetooth, Audífonos Gaming, Audífonos de Diadema, Audífonos de Cable',
  Bocinas: 'Portátil, Bluetooth, Soundbar, Subwoofer',
  Adaptadores: 'USB-C, HDMI, Jack 3.5mm, Lightning',
  Micas: 'Vidrio templado, Hidrogel, Privacidad, Mate',
  Fundas: 'Silicón, Rígida, Wallet, Transparente',
  Memorias: 'USB, MicroSD, SD, SSD externo',
  Baterías: 'AA, AAA, Recargables, Botón',
  'Accesorios Celular': 'Soporte, Pop socket, Anillo, Stylus',
  'Accesorios Computadora': 'Mouse, Teclado, Hub USB, Webcam',
  Gaming: 'Control, Headset, Mousepad, Silla gamer',
  'Smart Home': 'Foco inteligente, Enchufe smart, Cámara WiFi',
  'Iluminación LED': 'Tira LED, Foco LED, Lámpara, Ring light',

  // Farmacia
  Medicamentos: 'Analgésicos, Antigripales, Antibióticos, Antiácidos',
  Vitaminas: 'Multivitamínico, Vitamina C, Vitamina D, Complejo B',
  'Primeros Auxilios': 'Vendas, Gasas, Alcohol, Curitas',
  'Cuidado Personal': 'Crema corporal, Protector solar, Labial',
  Bebés: 'Pañales, Toallitas, Fórmula, Biberones',
  Dermocosméticos: 'Crema facial, Sérum, Limpiador, Tónico',
  Suplementos: 'Proteína, Colágeno, Omega 3, Probióticos',
  'Material de Curación': 'Jeringas, Guantes, Termómetro, Oxímetro',
  'Higiene Bucal': 'Enjuague bucal, Hilo dental, Cepillo dental',
  Oftálmico: 'Gotas lubricantes, Lentes de contacto, Solución',
  Naturistas: 'Tés, Extractos, Cápsulas naturales',

  // Ferreteria
  'Herramientas Manuales': 'Martillo, Desarmador, Pinzas, Llaves',
  Tornillería: 'Tornillos, Tuercas, Clavos, Taquetes',
  Pintura: 'Pintura vinílica, Esmalte, Brochas, Rodillos',
  Plomería: 'Tubos, Conexiones, Llaves de paso, Flexibles',
  Electricidad: 'Cable eléctrico, Interruptores, Contactos, Focos',
  Cerrajería: 'Chapas, Candados, Llaves, Cerrojos',
  Jardinería: 'Manguera, Tijeras de poda, Macetas, Fertilizante',
  'Material de Construcción': 'Cemento, Tabique, Varilla, Arena',
  Adhesivos: 'Pegamento, Silicón, Cinta adhesiva, Resina',
  Seguridad: 'Casco, Guantes, Lentes, Chaleco',
  Iluminación: 'Lámparas, Reflectores, Focos ahorradores',

  // Libreria
  Libros: 'Pasta dura, Pasta blanda, Edición especial, Bolsillo',
  Revistas: 'Actualidad, Moda, Ciencia, Deportes',
  Cómics: 'Superhéroes, Manga, Novela gráfica, Independiente',
  Manga: 'Shonen, Shojo, Seinen, Josei',
  'Libros Infantiles': 'Cuentos, Ilustrados, Educativos, Colorear',
  'Libros de Texto': 'Primaria, Secundaria, Preparatoria, Universidad',
  Novelas: 'Romance, Thriller, Fantasía, Misterio',
  'No Ficción': 'Ensayo, Biografía, Divulgación, Memorias',
  'Arte y Diseño': 'Fotografía, Arquitectura, Ilustración, Moda',
  Autoayuda: 'Desarrollo personal, Finanzas, Productividad, Relaciones',
  'Ciencia Ficción': 'Space opera, Distopía, Cyberpunk, Clásicos',
  Historia: 'Mundial, Nacional, Antigua, Moderna',
  Biografías: 'Personajes históricos, Celebridades, Empresarios, Deportistas',
  Biblias: 'Biblia, Biblia de Estudio',

  // Papeleria
  Cuadernos: 'Raya, Cuadro, Blanco, Profesional',
  'Lápices y Plumas': 'Lápiz #2, Pluma gel, Pluma tinta, Mecánico',
  Colores: 'Madera, Crayones, Plumones, Acuarelas',
  Papel: 'Bond, Opalina, Cartulina, Manila',
  Carpetas: 'Argollas, Plástico, Acordeón, Archivador',
  Mochilas: 'Escolar, Laptop, Deportiva, Mini',
  Calculadoras: 'Básica, Científica, Graficadora, Financiera',
  Pegamentos: 'Resistol, Silicón frío, En barra, Instantáneo',
  Tijeras: 'Escolar, Profesional, Decorativas, Zig-zag',
  Reglas: '30cm, 50cm, Escuadras, Transportador',
  Marcadores: 'Permanentes, Para pizarrón, Resaltadores, Brush pen',
  Folders: 'Manila, Plástico, Colgante, Con broche',
  Etiquetas: 'Adhesivas, Colgantes, Índices, Para folder',
  'Artículos de Arte': 'Lienzos, Pinceles, Acrílicos, Óleos',

  // Restaurante
  Entradas: 'Sopas, Ensaladas, Antojitos, Botanas',
  'Platos Fuertes': 'Carnes, Mariscos, Pastas, Especialidades',
  Postres: 'Pasteles, Helados, Frutas, Tradicionales',
  'Bebidas Alcohólicas': 'Cerveza, Vino, Coctelería, Destilados',
  Desayunos: 'Huevos, Hot cakes, Chilaquiles, Fruta',
  Comidas: 'Menú del día, A la carta, Ejecutivo',
  Cenas: 'Ligeras, Completas, Buffet',
  'Platillos del Día': 'Especial, Recomendación, Temporada',
  'Para Niños': 'Kids meal, Nuggets, Mini hamburguesa',
  Ensaladas: 'César, Mixta, Tropical, Mediterránea',
  Sopas: 'Crema, Caldo, Consomé, Pozole',
  Complementos: 'Guarniciones, Salsas, Pan, Extras',
  Promociones: '2x1, Combo, Happy hour, Temporada',

  // Ropa
  Camisas: 'Manga corta, Manga larga, Polo, Casual',
  Pantalones: 'Jeans, Vestir, Deportivo, Cargo',
  Vestidos: 'Casual, Formal, Cocktail, Largo',
  Faldas: 'Corta, Midi, Larga, Plisada',
  Zapatos: 'Tenis, Tacones, Botas, Sandalias',
  Accesorios: 'Bufandas, Lentes, Relojes, Gorras',
  'Ropa Interior': 'Boxers, Calzones, Brassieres, Calcetines',
  'Ropa Deportiva': 'Leggings, Tops, Shorts, Pants',
  Chamarras: 'Mezclilla, Piel, Bomber, Rompevientos',
  Bolsas: 'Mano, Crossbody, Tote, Clutch',
  Cinturones: 'Piel, Tela, Casual, Formal',
  Sombreros: 'Gorras, Fedora, Bucket, Beanie',
  Joyería: 'Aretes, Collares, Pulseras, Anillos',
  Infantil: 'Bebé, Niño, Niña, Juvenil',

  // Otro
  'Categoría 1': 'Subcategoría 1A, Subcategoría 1B, Subcategoría 1C',
  'Categoría 2': 'Subcategoría 2A, Subcategoría 2B, Subcategoría 2C',
  'Categoría 3': 'Subcategoría 3A, Subcategoría 3B, Subcategoría 3C',
  'Categoría 4': 'Subcategoría 4A, Subcategoría 4B, Subcategoría 4C',
  'Categoría 5': 'Subcategoría 5A, Subcategoría 5B, Subcategoría 5C',
})

export const suggestedCategories = (tipoNegocio: string): readonly string[] =>
  CATEGORY_SUGGESTIONS.get(tipoNegocio) ?? CATEGORY_SUGGESTIONS.get('Otro')!

/** The chosen categories that have subcategories to offer, with these, in the order they were chosen. */
export const suggestedSubcategoriesMap = (categories: readonly string[]) =>
  new Map(
    categories.flatMap((category) => {
      const subcategories = SUBCATEGORY_SUGGESTIONS.get(category)
      return subcategories ? [[category, subcategories] as const] : []
    }),
  )

/** Everything offered under the chosen categories, each name once. */
export const suggestedSubcategories = (categories: readonly string[]) => [
  ...new Set([...suggestedSubcategoriesMap(categories).values()].flat()),
]
