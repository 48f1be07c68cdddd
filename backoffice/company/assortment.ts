/**
 * Holds the vocabulary of a sample assortment: six departments, each with two to four ranges, and
 * for each range the words, sizes, prices and pack counts that its products can draw on. It lists
 * ingredients and not finished products, so one changed word can touch many of them. Each range
 * has five goods, four kinds and two or three sizes; Cheese, with three sizes, thus allows 5 × 4 ×
 * 3 = 60 different combinations. Nothing here is computed, and the order of departments, ranges
 * and words is simply the order in which they are written.
 */
interface Range {
  /**
   * Each group name occurs once in the whole table, across departments as well, so a name is
   * enough to tell which range is meant.
   */
  group: string
  /**
   * Mostly full names of goods, but not in every range: those of Yogurt are flavours such as
   * Strawberry and say what the product is only together with a kind.
   */
  goods: string[]
  /**
   * Mostly a quality such as mild or organic. In Yogurt it is the noun itself, such as Greek
   * Yogurt, so goods and kinds need each other. Words like organic return in many ranges and
   * identify nothing on their own.
   */
  kinds: string[]
  /**
   * Text for reading, from the smallest to the largest. The units differ within a range, as with
   * 400 g and 1 kg, and Paper has just small and large, so a size cannot be taken for a number.
   */
  sizes: string[]
  /** What one piece costs at least and at most. */
  price: [number, number]
  /**
   * The pack counts to choose from, smallest first and none below 1. Flour starts with 1, so a
   * pack can be a single piece, while Beer comes in 6 or 24. The price above is for one piece, not
   * for such a pack.
   */
  pieces: number[]
  /** Drinks and household goods carry the full tax. */
  fullTax?: boolean
}

/** What the company sells, by department. */
export const departments: Record<string, Range[]> = {
  Dairy: [
    { group: 'Cheese', goods: ['Gruyère', 'Emmental', 'Appenzell', 'Tilsit', 'Raclette'], kinds: ['mild', 'mature', 'organic', 'extra'], sizes: ['200 g', '400 g', '1 kg'], price: [3.2, 19], pieces: [6, 10, 12] },
    { group: 'Milk & Cream', goods: ['Whole Milk', 'Skimmed Milk', 'Whipping Cream', 'Buttermilk', 'Coffee Cream'], kinds: ['UHT', 'fresh', 'organic', 'lactose-free'], sizes: ['2.5 dl', '5 dl', '1 l'], price: [1.1, 3.9], pieces: [12, 20] },
    { group: 'Yogurt', goods: ['Strawberry', 'Mocha', 'Natural', 'Vanilla', 'Apricot'], kinds: ['Yogurt', 'Greek Yogurt', 'Yogurt Drink', 'Organic Yogurt'], sizes: ['180 g', '500 g'], price: [0.8, 2.9], pieces: [12, 20] },
    { group: 'Butter', goods: ['Table Butter', 'Cooking Butter', 'Herb Butter', 'Clarified Butter', 'Salted Butter'], kinds: ['classic', 'organic', 'alpine', 'soft'], sizes: ['100 g', '250 g', '1 kg'], price: [1.9, 14], pieces: [10, 20] },
  ],
  Beverages: [
    { group: 'Water', goods: ['Mineral Water', 'Spring Water', 'Table Water', 'Tonic Water', 'Soda Water'], kinds: ['still', 'sparkling', 'gentle', 'lemon'], sizes: ['5 dl', '1 l', '1.5 l'], price: [0.5, 1.9], pieces: [6, 12, 24], fullTax: true },
    { group: 'Juice', goods: ['Apple Juice', 'Orange Juice', 'Grape Juice', 'Multivitamin Juice', 'Carrot Juice'], kinds: ['clear', 'cloudy', 'organic', 'light'], sizes: ['2 dl', '1 l'], price: [1.2, 4.5], pieces: [6, 12, 24], fullTax: true },
    { group: 'Beer', goods: ['Lager', 'Amber', 'Wheat Beer', 'Pale Ale', 'Pilsner'], kinds: ['bottle', 'can', 'alcohol-free', 'unfiltered'], sizes: ['3.3 dl', '5 dl'], price: [1.1, 3.2], pieces: [6, 24], fullTax: true },
    { group: 'Coffee & Tea', goods: ['Espresso', 'Café Crème', 'Green Tea', 'Earl Grey', 'Mint Tea'], kinds: ['classic', 'strong', 'organic', 'fair trade'], sizes: ['100 g', '250 g', '1 kg'], price: [3.4, 24], pieces: [6, 8, 12], fullTax: true },
  ],
  Grocery: [
    { group: 'Pasta & Rice', goods: ['Spaghetti', 'Penne', 'Fusilli', 'Risotto Rice', 'Long Grain Rice'], kinds: ['classic', 'wholegrain', 'organic', 'quick'], sizes: ['500 g', '1 kg', '5 kg'], price: [1.4, 14], pieces: [6, 12, 20] },
    { group: 'Sauces', goods: ['Tomato Sauce', 'Pesto', 'Mustard', 'Mayonnaise', 'Ketchup'], kinds: ['mild', 'spicy', 'organic', 'classic'], sizes: ['200 g', '350 g', '1 kg'], price: [1.9, 9], pieces: [6, 12] },
    { group: 'Oil & Vinegar', goods: ['Olive Oil', 'Rapeseed Oil', 'Sunflower Oil', 'Balsamic Vinegar', 'Herb Vinegar'], kinds: ['classic', 'cold-pressed', 'organic', 'mild'], sizes: ['5 dl', '1 l', '3 l'], price: [3.5, 29], pieces: [6, 12] },
    { group: 'Canned Food', goods: ['Peeled Tomatoes', 'Sweetcorn', 'Tuna', 'Peas', 'Red Beans'], kinds: ['whole', 'chopped', 'organic', 'low-salt'], sizes: ['200 g', '400 g', '2.5 kg'], price: [1.2, 11], pieces: [6, 12, 24] },
  ],
  Bakery: [
    { group: 'Flour', goods: ['White Flour', 'Wholemeal Flour', 'Spelt Flour', 'Rye Flour', 'Plait Flour'], kinds: ['classic', 'organic', 'fine', 'stone-ground'], sizes: ['1 kg', '5 kg', '25 kg'], price: [1.5, 36], pieces: [1, 6, 10] },
    { group: 'Biscuits', goods: ['Butter Biscuits', 'Hazelnut Sticks', 'Shortbread', 'Oat Cookies', 'Wafers'], kinds: ['classic', 'chocolate', 'lemon', 'organic'], sizes: ['100 g', '250 g'], price: [2.1, 5.8], pieces: [10, 12, 18] },
    { group: 'Frozen Dough', goods: ['Croissant', 'Puff Pastry', 'Pizza Dough', 'Pretzel', 'Bread Roll'], kinds: ['classic', 'butter', 'wholegrain', 'mini'], sizes: ['500 g', '2 kg'], price: [2.8, 14], pieces: [6, 8] },
  ],
  Confectionery: [
    { group: 'Chocolate', goods: ['Milk Chocolate', 'Dark Chocolate', 'White Chocolate', 'Hazelnut Chocolate', 'Nougat'], kinds: ['bar', 'tablet', 'truffles', 'organic'], sizes: ['50 g', '100 g', '400 g'], price: [1.2, 12], pieces: [10, 20, 24] },
    { group: 'Sweets', goods: ['Herb Drops', 'Fruit Gums', 'Caramels', 'Liquorice', 'Mints'], kinds: ['classic', 'sugar-free', 'mini', 'mixed'], sizes: ['50 g', '150 g', '1 kg'], price: [1.1, 11], pieces: [12, 20] },
    { group: 'Snacks', goods: ['Potato Crisps', 'Salted Nuts', 'Popcorn', 'Pretzel Sticks', 'Rice Crackers'], kinds: ['nature', 'paprika', 'sea salt', 'herbs'], sizes: ['40 g', '175 g', '300 g'], price: [1.1, 5.9], pieces: [8, 12, 20] },
  ],
  Household: [
    { group: 'Cleaning', goods: ['Washing-up Liquid', 'Glass Cleaner', 'Floor Cleaner', 'Degreaser', 'Descaler'], kinds: ['lemon', 'neutral', 'eco', 'strong'], sizes: ['5 dl', '1 l', '5 l'], price: [2.2, 21], pieces: [4, 6, 12], fullTax: true },
    { group: 'Paper', goods: ['Napkins', 'Kitchen Roll', 'Hand Towels', 'Baking Paper', 'Toilet Paper'], kinds: ['white', 'recycled', 'soft', 'extra strong'], sizes: ['small', 'large'], price: [1.9, 14], pieces: [6, 10, 12], fullTax: true },
  ],
}
