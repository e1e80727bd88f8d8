/*
 * Checks kMeansClusters by what must hold for any random start: no item is lost, and each lies
 * with its nearest centroid.
 */
import { expect, test } from 'vitest';
import { kMeansClusters } from './k-means.js';

test('every item ends in the cluster that is nearest to it', async () => {
  const items = Array.from({ length: 300 }, (_, number) => ({
    vector: Float32Array.of(Math.cos(number * 7), Math.sin(number * 3), (number % 5) / 5),
  }));
  const clusters = await kMeansClusters(items, 4);
  expect(clusters.flatMap(({ members }) => members)).toHaveLength(300);
  const distance = (a: Float32Array, b: Float32Array) =>
    Math.hypot(...a.map((value, axis) => value - b[axis]!));
  for (const { centroid, members } of clusters) {
    for (const { vector } of members) {
      const nearest = Math.min(...clusters.map((other) => distance(vector, other.centroid)));
      // Compares distances, not clusters, so an item midway between two centroids passes in
      // either.
      expect(distance(vector, centroid)).toBeCloseTo(nearest, 5);
    }
  }
});

// Without items there are no clusters, five clusters for two items come down to two, and a
// negative count acts as zero.
test.each([
  [0, 3, 0],
  [2, 5, 2],
  [2, -1, 0],
])('%i items in %i clusters', async (itemCount, count, found) => {
  const items = Array.from({ length: itemCount }, (_, number) => ({ vector: Float32Array.of(number) }));
  expect(await kMeansClusters(items, count)).toHaveLength(found);
});
