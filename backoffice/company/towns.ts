/**
 * Holds the towns of the sample company and invents addresses in them that can be drawn on a map.
 * findTown looks for the postcode first and falls back on the name, so "Zürich" without a postcode
 * gives the first district listed, 8004. addressIn takes a town and a source of random numbers,
 * picks a street and a house, and works out the point from these two and the town alone. The same
 * street and house in a town therefore always stand in the same place.
 */
export interface Town {
  name: string
  zipCode: string
  canton: string
  areaCode: string
  latitude: number
  longitude: number
  /** Kilometres around the middle in which customers stand; small beside a lake. */
  radius: number
}

const town = (
  name: string, zipCode: string, canton: string, areaCode: string, latitude: number, longitude: number, radius: number,
): Town => ({ name, zipCode, canton, areaCode, latitude, longitude, radius })

/** The region of the sample company: an hour's drive around Zürich. */
export const region = [
  town('Zürich', '8004', 'ZH', '044', 47.3775, 8.527, 0.8),
  town('Winterthur', '8400', 'ZH', '052', 47.499, 8.724, 1.2),
  town('Lucerne', '6003', 'LU', '041', 47.048, 8.303, 0.4),
  town('Zürich', '8050', 'ZH', '044', 47.411, 8.544, 0.8),
  town('Aarau', '5000', 'AG', '062', 47.391, 8.045, 0.6),
  town('Zug', '6300', 'ZG', '041', 47.176, 8.52, 0.3),
  town('Uster', '8610', 'ZH', '044', 47.349, 8.719, 0.8),
  town('Baden', '5400', 'AG', '056', 47.473, 8.306, 0.5),
  town('Frauenfeld', '8500', 'TG', '052', 47.557, 8.898, 0.7),
  town('Dübendorf', '8600', 'ZH', '044', 47.397, 8.619, 0.7),
  town('Rapperswil', '8640', 'SG', '055', 47.23, 8.832, 0.4),
  town('Zürich', '8032', 'ZH', '044', 47.37, 8.563, 0.6),
  town('Schaffhausen', '8200', 'SH', '052', 47.698, 8.633, 0.4),
  town('Wetzikon', '8620', 'ZH', '044', 47.323, 8.798, 0.7),
  town('Bülach', '8180', 'ZH', '044', 47.519, 8.541, 0.7),
  town('Horgen', '8810', 'ZH', '044', 47.257, 8.593, 0.3),
  town('Dietikon', '8953', 'ZH', '044', 47.404, 8.4, 0.6),
  town('Wädenswil', '8820', 'ZH', '044', 47.2255, 8.669, 0.3),
]

/** Where the large company sells as well. */
export const beyond = [
  town('Bern', '3011', 'BE', '031', 46.948, 7.44, 0.7),
  town('Basel', '4051', 'BS', '061', 47.552, 7.587, 0.6),
  town('St. Gallen', '9000', 'SG', '071', 47.424, 9.375, 0.8),
  town('Chur', '7000', 'GR', '081', 46.851, 9.531, 0.7),
  town('Biel', '2502', 'BE', '032', 47.139, 7.247, 0.6),
  town('Thun', '3600', 'BE', '033', 46.759, 7.626, 0.5),
  town('Solothurn', '4500', 'SO', '032', 47.209, 7.536, 0.5),
  town('Olten', '4600', 'SO', '062', 47.351, 7.905, 0.5),
  town('Wil', '9500', 'SG', '071', 47.463, 9.045, 0.7),
  town('Schwyz', '6430', 'SZ', '041', 47.021, 8.653, 0.5),
  town('Glarus', '8750', 'GL', '055', 47.04, 9.067, 0.4),
  town('Langenthal', '4900', 'BE', '062', 47.215, 7.79, 0.6),
]

export const towns = [...region, ...beyond]

/** A city with several districts has a postcode for each. */
export const findTown = (name: string, zipCode = ''): Town | undefined =>
  towns.find((place) => place.zipCode === zipCode.trim()) ??
  towns.find((place) => place.name.toLowerCase() === name.trim().toLowerCase())

/**
 * The place in this list decides the direction and distance of a street from the middle, so adding
 * or moving a name shifts addresses in every town.
 */
const streets = [
  'Bahnhofstrasse',
  'Hauptstrasse',
  'Mühleweg',
  'Gartenstrasse',
  'Lindenallee',
  'Rosenweg',
  'Industriestrasse',
  'Marktgasse',
  'Schulstrasse',
  'Kirchgasse',
  'Poststrasse',
  'Dorfplatz',
  'Brunnengasse',
  'Wiesenweg',
  'Bergstrasse',
  'Neugasse',
]
const HOUSES = 60
const KM_PER_DEGREE = 111.2
/**
 * In radians, about 137.5 degrees. Turning by it from one street to the next keeps the streets
 * from lining up in rays.
 */
const GOLDEN_ANGLE = 2.39996

/** An address in a town, and where it stands: the houses of a street lie in a row. */
export function addressIn(place: Town, random: () => number) {
  // Needs a number from 0 up to but not including 1, as Math.random gives; a 1 would point behind
  // the last street. Street and house take one draw each, in this order. There are 960 addresses
  // in a town, so repeats can occur.
  const street = Math.floor(random() * streets.length)
  const house = 1 + Math.floor(random() * HOUSES)
  // The longitude turns the whole pattern, so that towns do not share one layout.
  const angle = street * GOLDEN_ANGLE + place.longitude * 10
  // The root spreads the streets evenly over the area instead of crowding the middle. They begin
  // between 0.13 and 0.74 of the radius, and a street adds at most 0.25, so no house lies outside
  // the radius.
  const fromMiddle = 0.75 * place.radius * Math.sqrt((street + 0.5) / streets.length)
  const alongStreet = (0.25 * place.radius * house) / HOUSES
  // One radian off the direction from the middle, the houses follow a straight line. With a radius
  // of 0.8 km a street is 200 m long.
  const north = fromMiddle * Math.sin(angle) + alongStreet * Math.sin(angle + 1)
  const east = fromMiddle * Math.cos(angle) + alongStreet * Math.cos(angle + 1)
  // Six decimals are about 0.1 m, finer than the distance between two houses.
  const round = (degrees: number) => Number(degrees.toFixed(6))
  return {
    address: `${streets[street]} ${house}`,
    city: place.name,
    state: place.canton,
    zipCode: place.zipCode,
    latitude: round(place.latitude + north / KM_PER_DEGREE),
    longitude: round(place.longitude + east / (KM_PER_DEGREE * Math.cos((place.latitude * Math.PI) / 180))),
  }
}
