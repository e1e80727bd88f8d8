/** Draws so many items by chance, and takes them out of `items`. */
export function pickRandom<Item>(items: Item[], count: number): Item[] {
  return Array.from({ length: Math.min(count, items.length) }, () => {
    const place = Math.floor(Math.random() * items.length);
    const picked = items[place]!;
    items[place] = items.at(-1)!;
    items.pop();
    return picked;
  });
}
