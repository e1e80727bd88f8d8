import { type CloudProvider, findCloudProvider } from '#shared/models/catalog.js';
import { findEnd, findServingModel } from '#shared/models/serving-model.js';
import { classifyProviderFailure } from '../chat/provider-failure.js';
import { listNearestModels } from './nearest-models.js';

export type Succession = ReturnType<typeof createSuccession>;

/** Hears of an ended model each time that it is asked for. */
export type TellSuccession = (ended: string, successor: string) => void;

type AskedModel = {
  provider: CloudProvider;
  model: string;
  /** All that the provider says it offers. */
  listOffered: () => Promise<string[]>;
};

const MOST_SUCCESSORS = 3;

/**
 * Providers end their models, and settings, graphs and features go on naming them. The successor is asked then, also where the end
 * came before its day or unforeseen. Whoever notes, bills or remembers a call has to stand within.
 */
export function createSuccession(nowMs: () => number, onSucceeded: TellSuccession = () => {}) {
  const heirs = new Map<string, string>();
  const offers = new Map<CloudProvider, string[]>();

  const resolve = (model: string) =>
    findServingModel(model, new Date(nowMs()).toISOString().slice(0, 10), heirs);

  function findServing(model: string): string {
    const serving = resolve(model);
    if (serving !== model) onSucceeded(model, serving);
    return serving;
  }

  async function askServing<Answer>(
    { provider, model: named, listOffered }: AskedModel,
    ask: (model: string) => Promise<Answer>,
  ): Promise<Answer> {
    const model = findServing(named);
    try {
      return await ask(model);
    } catch (error) {
      // A model of another provider was never offered here.
      if (!isGone(error) || findCloudProvider(model) !== provider) throw error;
      for (const successor of await listSuccessors(model)) {
        try {
          const answer = await ask(successor);
          heirs.set(model, successor);
          onSucceeded(model, successor);
          return answer;
        } catch (laterError) {
          if (!isGone(laterError)) throw laterError;
        }
      }
      throw error;
    }

    async function listSuccessors(ended: string): Promise<string[]> {
      const { successor } = findEnd(ended);
      if (successor) return [resolve(successor)];
      // Some providers go on listing what they have ended.
      const offered = offers.get(provider) ?? (await listOffered().catch(() => undefined));
      if (offered) offers.set(provider, offered);
      return listNearestModels(ended, offered ?? [])
        .filter((id) => !heirs.has(id))
        .slice(0, MOST_SUCCESSORS);
    }
  }

  return { findServing, askServing };
}

/** Nothing was said by then, so nothing is said twice. */
function isGone(error: unknown): boolean {
  return classifyProviderFailure(error) === 'no-such-model';
}
