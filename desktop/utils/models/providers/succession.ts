import { findServingModel, hasSuccessor } from '#shared/models/serving-model.js';
import { classifyProviderFailure } from '../chat/provider-failure.js';
import type { PlayRound } from '../model-rounds/model-rounds.js';

export type Succession = ReturnType<typeof createSuccession>;

/**
 * Providers end their models, and settings, graphs and features go on naming them. The successor is asked then, also where the end
 * came before its day. Whoever notes, bills or remembers a call has to stand within.
 */
export function createSuccession(nowMs: () => number) {
  const gone = new Set<string>();
  const findServing = (model: string) =>
    findServingModel(model, new Date(nowMs()).toISOString().slice(0, 10), gone);

  function withSuccessors(play: PlayRound): PlayRound {
    return async (provider, request) => {
      if (typeof provider === 'object') return play(provider, request);
      const model = findServing(request.model);
      try {
        return await play(provider, { ...request, model });
      } catch (error) {
        const isGone = classifyProviderFailure(error) === 'no-such-model';
        if (!isGone || !hasSuccessor(model)) throw error;
        // Nothing was said by then, so nothing is said twice.
        gone.add(model);
        return withSuccessors(play)(provider, request);
      }
    };
  }

  return { findServing, withSuccessors };
}
