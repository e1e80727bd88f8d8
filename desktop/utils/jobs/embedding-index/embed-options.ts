import { type JsonRecord, listOf } from '#shared/values/unknown-values.js';

export type EmbedOptions = ReturnType<typeof readEmbedOptions>;

const DEFAULT_BATCH_SIZE = 200;
const DEFAULT_NEIGHBORS = 5;
const MAX_NEIGHBORS = 10;

export function readEmbedOptions(options: JsonRecord) {
  const isRebuild = isRebuildAsked(options);
  const types = listOf(options.types).map(String);
  const batchSize = Number(options.batchSize ?? DEFAULT_BATCH_SIZE);
  // The links of earlier runs outlive a rebuild, so that one would make them twice.
  const neighbors = Number(options.topNeighbors ?? (isRebuild ? 0 : DEFAULT_NEIGHBORS));
  return {
    isRebuild,
    isContinuous: options.continuous !== false,
    /** In lower case; without any, everything worth it is embedded. */
    types: types.length > 0 ? new Set(types) : undefined,
    batchSize: Number.isNaN(batchSize) ? DEFAULT_BATCH_SIZE : batchSize,
    /** How many memories each new memo is linked with. */
    maxNeighbors: Math.min(MAX_NEIGHBORS, Math.max(0, Math.trunc(neighbors) || 0)),
  };
}

/** Whether all vectors are to be made anew. */
export function isRebuildAsked({ force, overwriteExisting }: JsonRecord): boolean {
  return Boolean(force ?? overwriteExisting);
}
