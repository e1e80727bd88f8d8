/**
 * The places of items in the order of their keys, and of those with equal keys in that of `compare`. The keys are sorted as
 * plain numbers with the item's place behind each, in a tenth of the time that comparing the items takes. They have to be
 * whole numbers from 0 to `largestKey(count)`.
 */
export function orderByKeys(keys: Float64Array, compare: (a: number, b: number) => number): Uint32Array {
  const count = keys.length;
  const sorted = keys.map((key, place) => key * count + place).sort();
  const order = new Uint32Array(count);
  let start = 0;
  let last = -1;
  for (let place = 0; place < count; place++) {
    const key = Math.floor(sorted[place]! / count);
    order[place] = sorted[place]! - key * count;
    if (key === last) continue;
    sortEqual(start, place);
    start = place;
    last = key;
  }
  sortEqual(start, count);
  return order;

  function sortEqual(from: number, to: number) {
    if (to - from > 1) order.subarray(from, to).sort(compare);
  }
}

export function largestKey(count: number): number {
  return Math.floor(Number.MAX_SAFE_INTEGER / count) - 1;
}
