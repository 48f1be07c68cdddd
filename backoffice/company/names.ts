/**
 * Word lists from which the sample company's people, shops and restaurants get their names. Most
 * entries are drawn with seeded numbers scaled by the list's length, so adding or moving one
 * changes names throughout the company. Suppliers and distributors take family names from fixed
 * places up to 77, so this list needs at least 78. Without the trim, the leading line break would
 * yield an empty name.
 */
export const families = `
  Ackermann Aebi Ammann Arnold Bachmann Baumann Berger Bieri Blaser Bolliger Brändli Brunner Bühler Bürgi Christen
  Dubach Eberle Egli Fankhauser Fischer Flückiger Frei Frey Furrer Gasser Gerber Graf Gut Häfliger Hasler Hauser Hofer
  Hofmann Huber Hug Imhof Isler Jenni Kälin Kaufmann Keller Kessler Koller Kunz Lehmann Leuenberger Lüthi Marti Mäder
  Meier Meister Moser Müller Näf Nussbaum Odermatt Ott Pfister Portmann Rast Roth Rüegg Sager Schenk Schmid Schneider
  Schnyder Sommer Stadler Stalder Steiner Stucki Suter Tanner Thommen Vogt Wagner Weber Widmer Wirz Wyss Zaugg Zbinden
  Zimmermann Zürcher`.trim().split(/\s+/)

/**
 * Splitting at white space makes each word a name of its own, so a first name of two words cannot
 * stand here.
 */
export const firstNames = `
  Andrea Anna Beat Bruno Carla Christian Claudia Corinne Daniel Doris Elena Erika Fabian Franziska Gabriela Hans Irene
  Jan Julia Karin Laura Lea Luca Manuela Marco Maria Martin Monika Nadia Nicole Patrick Peter Petra Reto Roland Sandra
  Sarah Simon Stefan Sven Thomas Ursula Vera Walter Yvonne`.trim().split(/\s+/)

/** What kinds of shops there are, and the customer group of each. */
export const trades: [name: string, group: number][] = [
  ['Bakery', 1],
  ['Butchery', 1],
  ['Café', 2],
  ['Catering', 2],
  ['Deli', 1],
  ['Grocery', 1],
  ['Kiosk', 1],
  ['Confectionery', 1],
  ['Farm Shop', 1],
  ['Wine Bar', 2],
  ['Pizzeria', 2],
  ['Canteen', 2],
]

export const houses = ['Café', 'Restaurant', 'Hotel', 'Gasthof', 'Bistro']

/**
 * Quoted one by one, because splitting at spaces would tear 'Zur Post' apart.
 */
export const signs = [
  'Adler', 'Alpenblick', 'Anker', 'Bären', 'Bellevue', 'Blume', 'Central', 'Eintracht', 'Engel', 'Falken', 'Frohsinn',
  'Hirschen', 'Kreuz', 'Krone', 'Linde', 'Löwen', 'Ochsen', 'Rebstock', 'Rosengarten', 'Rössli', 'Schäfli', 'Schiff',
  'Schlüssel', 'Schwanen', 'Seeblick', 'Sonne', 'Sternen', 'Traube', 'Waldhaus', 'Zur Post',
]
