/*
 * Groups vectors by k-means: items go to their nearest centroid, centroids move to the mean of
 * their items, and this repeats until no item changes its cluster or 20 rounds are over. The
 * vectors must have equal lengths, since a missing axis would turn distances into NaN.
 */
import { BACKGROUND_PAUSE_MS, createWorkSlices } from '#base/processes/work-slices.js';
import { pickRandom } from '#shared/values/pick-random.js';

export type Cluster<Item> = { id: number; centroid: Float32Array; members: Item[] };

const MAX_ITERATIONS = 20;

/** Divides items into at most `count` groups of near ones. They begin around random items, so two runs may differ. */
export async function kMeansClusters<Item extends { vector: Float32Array }>(
  items: readonly Item[],
  count: number,
): Promise<Cluster<Item>[]> {
  // An id is also the place in this list, and `homes` and `sums` rely on that. Clusters left empty
  // are taken out only at the end, so the returned ids may have gaps.
  const clusters = pickRandom([...items], Math.max(0, count)).map(
    ({ vector }, id): Cluster<Item> => ({ id, centroid: Float32Array.from(vector), members: [] }),
  );
  if (clusters.length === 0) return [];
  const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
  // Holds the cluster id of each item, by the item's place. The member lists are filled from it
  // once, after the last round.
  const homes = new Uint32Array(items.length);
  for (let iteration = 0; iteration < MAX_ITERATIONS && (await assignItems()); iteration++) {
    await moveCentroids();
  }
  for (const [place, item] of items.entries()) clusters[homes[place]!]!.members.push(item);
  return clusters.filter(({ members }) => members.length > 0);

  /** Answers whether any item has moved. */
  async function assignItems(): Promise<boolean> {
    let hasMoved = false;
    for (const [place, { vector }] of items.entries()) {
      if (slices.isOver()) await slices.next();
      const nearest = findNearest(vector, clusters);
      if (nearest !== homes[place]) hasMoved = true;
      homes[place] = nearest;
    }
    return hasMoved;
  }

  async function moveCentroids(): Promise<void> {
    // Sums are kept in double precision, so that adding many 32-bit values loses little; the mean
    // is rounded to 32 bits at the end.
    const sums = clusters.map(({ centroid }) => ({ count: 0, sum: new Float64Array(centroid.length) }));
    for (const [place, { vector }] of items.entries()) {
      if (slices.isOver()) await slices.next();
      const home = sums[homes[place]!]!;
      home.count += 1;
      for (let axis = 0; axis < vector.length; axis++) home.sum[axis]! += vector[axis]!;
    }
    for (const [id, { count: size, sum }] of sums.entries()) {
      // An empty cluster keeps its centroid. Dividing by 0 would make it NaN, and findNearest
      // would then take it as nearest, because no comparison with NaN holds.
      if (size > 0) clusters[id]!.centroid = Float32Array.from(sum, (value) => value / size);
    }
  }
}

/** The first of several that are equally near. */
function findNearest(vector: Float32Array, clusters: readonly { centroid: Float32Array }[]): number {
  let nearest = 0;
  let leastDistance = Infinity;
  for (const [id, { centroid }] of clusters.entries()) {
    let distance = 0;
    // The squared distance gives the same order as the true one, so no root is taken.
    for (let axis = 0; axis < vector.length; axis++) distance += (vector[axis]! - centroid[axis]!) ** 2;
    if (distance >= leastDistance) continue;
    leastDistance = distance;
    nearest = id;
  }
  return nearest;
}
