import type { MemoryServices } from '../pipeline-context.js';
import { createRecallLayer } from '../recall/recall-layer.js';
import type { ThreadMemory } from '../thread-memory.js';
import { createKeystoneLayers } from './keystone-layers.js';
import { type BundlePiece, type BundleRequest, type ContextBundle, type Layer, sumTokens } from './pieces.js';
import { createProfileLayers } from './profile-layers.js';
import { createProjectLayers } from './project-layers.js';
import { createWorkLayers } from './work-layers.js';

export type BuildContextBundle = (request?: BundleRequest) => Promise<ContextBundle>;

export function createBundleBuilder(
  services: MemoryServices & Pick<ThreadMemory, 'threadBriefs'>,
): BuildContextBundle {
  const { debugLog, clock } = services;
  const { environment, selfNote, guidingStar } = createProfileLayers(services);
  const { categoryContext, crossProjectHint } = createProjectLayers(services);
  const { timelineHint, threadBrief, openTodos } = createWorkLayers(services);
  const relevantMemories = createRecallLayer(services);

  /** Reads every source afresh, so that what was just learnt counts in the next request. */
  return async function buildContextBundle(request = {}) {
    const builtAt = new Date(clock.now()).toISOString();
    const { keystones, partnerKeystones } = createKeystoneLayers(services);
    // The first ones are the last to go when tokens are short.
    const pieces = await collectPieces(request, [
      environment,
      selfNote,
      guidingStar,
      keystones,
      partnerKeystones,
      timelineHint,
      categoryContext,
      crossProjectHint,
      threadBrief,
      openTodos,
      relevantMemories,
    ]);
    return {
      version: 1,
      threadId: request.threadId || null,
      projectId: request.projectId || null,
      pieces,
      totalTokenEstimate: sumTokens(pieces),
      builtAt,
    };
  };

  async function collectPieces(request: BundleRequest, layers: Layer[]): Promise<BundlePiece[]> {
    const pieces: BundlePiece[] = [];
    for (const layer of layers) {
      try {
        const piece = await layer(request);
        if (piece) pieces.push(piece);
      } catch {
        // The answer can do without this one.
        debugLog('[Memory] a layer of the context bundle could not be built');
      }
    }
    return pieces;
  }
}
