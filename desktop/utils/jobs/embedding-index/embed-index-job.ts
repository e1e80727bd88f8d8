/*
 * Builds the body of the job that embeds memories. A run reads its options, loads the model and
 * hands the embedding itself to `embedMemories`. An ordinary run first takes over vectors from
 * their old place, while a rebuild clears the store once the model is loaded. Errors of loading,
 * clearing and embedding are logged and thrown on, so that the job fails; after an abort, those of
 * loading and embedding are thrown without a line in the log.
 */
import { constants } from 'node:fs';
import { copyFile, mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { errorMessage } from '#shared/values/unknown-values.js';
import { getEmbeddingCacheDir } from '#store/embeddings/embedding-cache.js';
import { EMBEDDING_MODEL } from '#store/embeddings/embedding-model.js';
import { createEmbeddingProvider } from '#store/embeddings/embedding-provider.js';
import type { Embedder } from '#store/embeddings/profile-embedder.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { getVectorPaths } from '#store/vectors/vector-files.js';
import type { JobBody, JobRun } from '../registry/internal-jobs.js';
import { type EmbeddingStore, embedMemories } from './embed-memories.js';
import { readEmbedOptions } from './embed-options.js';

type EmbedIndexContext = {
  memoryManager: EmbeddingStore & Pick<MemoryManager, 'clearEmbeddings'>;
  resolvedPaths: { memoryPath: string };
  createProvider?: typeof createEmbeddingProvider;
};

/** Makes memories findable by their meaning. The only work that may download the model for it. */
export function createEmbedIndexJob(context: EmbedIndexContext): JobBody {
  // A caller can bring its own provider, as the tests do to control the download.
  const { memoryManager, resolvedPaths, createProvider = createEmbeddingProvider } = context;
  const { memoryPath } = resolvedPaths;
  const { monthsDir, legacyPath, workingPath } = getVectorPaths(memoryPath);

  return async function runEmbedIndex(run, givenOptions) {
    const options = readEmbedOptions(givenOptions);
    // A rebuild would delete the adopted vectors again at once.
    if (!options.isRebuild) await adoptOldVectors(run);
    // Before anything is deleted: without the model there would be no new vectors.
    const embed = await loadModel(run);
    if (options.isRebuild) await clearVectors(run);
    try {
      await embedMemories({ run, options, embed, memoryManager, folder: monthsDir });
    } catch (error) {
      if (!run.signal.aborted) run.log(`Error: ${errorMessage(error)}`);
      throw error;
    }
    return { message: 'Embedding index updated successfully' };
  };

  /** The first versions kept them in the working folder. */
  async function adoptOldVectors(run: JobRun): Promise<void> {
    try {
      await mkdir(dirname(legacyPath), { recursive: true });
      // `COPYFILE_EXCL` makes the copy fail if the target exists, so newer vectors are not
      // overwritten by the old ones on a later run. That failure ends in the silent catch as well.
      // The old file stays where it is.
      await copyFile(workingPath, legacyPath, constants.COPYFILE_EXCL);
      run.log(`Migrated existing embeddings from ${workingPath} → ${legacyPath}`);
    } catch {
      // Hardly anybody has that file, and without it the memories are embedded again.
    }
  }

  async function loadModel(run: JobRun): Promise<Embedder> {
    const cacheDir = getEmbeddingCacheDir(memoryPath);
    run.log(
      `Loading ${EMBEDDING_MODEL} (profile cache: ${cacheDir}; fixed Hugging Face repository on cache miss).`,
    );
    try {
      const provider = createProvider({
        cacheDir,
        allowRemoteModels: true,
        acquisitionSignal: run.signal,
        onAcquisitionProgress: createDownloadReport(run),
      });
      // Waiting here brings a failed download to light before `clearVectors` gets its turn.
      await provider.ready();
      await run.checkpoint();
      // An embedder returns a list; here it holds the one result for the given text.
      return async (text) => [await provider.embed(text)];
    } catch (error) {
      if (!run.signal.aborted) {
        run.log(
          `Error loading Transformers.js: ${errorMessage(error)}. Embedding job cannot run in this build.`,
        );
      }
      throw error;
    }
  }

  async function clearVectors(run: JobRun): Promise<void> {
    run.log(
      'Force re-embed: clearing the existing vector store (legacy file + monthly shards) before a full chunked rebuild...',
    );
    // What could not be deleted is reported in the result, and any one of the three signs stops
    // the rebuild. If one shard is left, the message says "legacy=false, surviving shards=1",
    // followed by the failure if there is one.
    const { isLegacyFileLeft, shardsLeft, failure } = await memoryManager.clearEmbeddings();
    if (!isLegacyFileLeft && shardsLeft === 0 && !failure) return;
    const details = [`legacy=${isLegacyFileLeft}`, `surviving shards=${shardsLeft}`, failure].filter(Boolean);
    const message =
      `Force re-embed aborted: could not fully clear the vector store (${details.join(', ')}). Appending onto a ` +
      'non-empty store would create duplicate vectors — close anything holding the files (antivirus / search indexer) and retry.';
    run.log(message);
    throw new Error(message);
  }
}

/** Moves the bar with each percent; a line for each would fill the log. */
function createDownloadReport(run: JobRun) {
  // The percent from which the next line is due. Reports of 0, 4, 12 and 47 give lines at 0, 12
  // and 47, as the mark moves to 10, 20 and 50; the 4 only moves the bar.
  let nextLine = 0;
  return (percent: number) => {
    const isTold = percent >= nextLine;
    if (isTold) nextLine = Math.floor(percent / 10) * 10 + 10;
    run.setProgress(percent, isTold ? `Downloading the model: ${percent} %` : undefined);
  };
}
