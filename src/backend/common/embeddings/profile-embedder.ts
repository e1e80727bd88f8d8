import { resolve } from 'node:path';
import { findRealPath } from '#base/paths/canonical-path.js';
import { cutText } from '#shared/texts/cut-text.js';
import { getEmbeddingCacheDir } from './embedding-cache.js';
import { createEmbeddingProvider, foldCase } from './embedding-provider.js';
import { meanVector, toUnitVector } from './embedding-vector.js';

/** Answers rows of numbers for a text, usually one row. */
export type Embedder = (text: string, options?: unknown) => Promise<unknown>;
/** Opens the embedder of the profile that owns this memory folder. */
export type EmbeddingProviderFactory = (memoryRoot: string) => Embedder | Promise<Embedder>;

const MAX_TEXT_LENGTH = 512;

const miniLmEmbeddersByProfile = new Map<string, Promise<Embedder>>();

/** The profile's one embedder, shared by everything in the process that works on the profile. */
export async function getMiniLmEmbedder(
  memoryRoot: string,
  factory: EmbeddingProviderFactory,
): Promise<Embedder> {
  const profileKey = await canonicalProfileKey(memoryRoot);
  const known = miniLmEmbeddersByProfile.get(profileKey);
  if (known) return known;
  const started = openEmbedder(profileKey, factory);
  miniLmEmbeddersByProfile.set(profileKey, started);
  // The model may be there the next time somebody asks.
  started.catch(() => miniLmEmbeddersByProfile.delete(profileKey));
  return started;
}

/** Never downloads: without the model in the profile's cache it fails. */
export async function createCacheOnlyMiniLmEmbedder(memoryRoot: string): Promise<Embedder> {
  const provider = createEmbeddingProvider({ cacheDir: getEmbeddingCacheDir(memoryRoot) });
  await provider.ready();
  return async (text) => [await provider.embed(text)];
}

/** The direction of a text's meaning, to compare it with others; empty on any failure, a missing model included. */
export async function embedText(getEmbedder: () => Promise<Embedder>, text: unknown): Promise<number[]> {
  try {
    const embed = await getEmbedder();
    return toUnitVector(meanVector(await embed(cutText(String(text ?? ''), MAX_TEXT_LENGTH))));
  } catch {
    return [];
  }
}

async function openEmbedder(profileKey: string, factory: EmbeddingProviderFactory): Promise<Embedder> {
  const embedder: unknown = await factory(profileKey);
  if (typeof embedder !== 'function') throw new Error('MiniLM embedder factory returned a non-function');
  return embedder as Embedder;
}

async function canonicalProfileKey(memoryRoot: string): Promise<string> {
  return foldCase(await findRealPath(resolve(memoryRoot)));
}
