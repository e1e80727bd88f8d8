/*
 * Asks the writing model for search phrases that suit a piece and separates out those that hold a
 * forbidden name. The first request is followed by top-ups while there are too few seeds, all with
 * the same system prompt. The filter runs last, over the whole collection, and the answer holds
 * the kept seeds, the dropped ones with reasons, and the list before filtering.
 */
import { textOf } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { DroppedSeed, SeedsAnswer } from '#shared/writing/writing-sources.js';
import { parseModelList } from '../../../utils/models/model-output/parse-model-list.js';
import { askWritingModel } from '../ask-model.js';
import { withIdentity } from '../drafting/written-draft.js';
import type { WritingContext } from '../writing-context.js';
import { findNames } from './find-names.js';
import {
  composeSeedRequest,
  composeSeedSystemPrompt,
  composeTopUpRequest,
  type SeedWishes,
} from './seed-prompts.js';

const MAX_TOP_UP_ATTEMPTS = 2;

/**
 * Broad phrases to look keywords up with: narrow ones find nothing. With the filter on, no seed holds a name out of the
 * brief, as keyword databases do not know new brands.
 */
export async function extractSeeds(
  context: WritingContext,
  piece: WritingPiece,
  wishes: Omit<SeedWishes, 'forbiddenNouns'>,
): Promise<SeedsAnswer> {
  const { seedCount, narrowSearch, filterBrandNames } = wishes;
  const { title, brief } = piece;
  const texts = [title, brief.angleNotes, brief.audience, narrowSearch].filter(Boolean);
  // An empty list also means that the filter at the end drops nothing.
  const forbiddenNouns = filterBrandNames ? findNames(texts) : [];
  const request = { ...wishes, forbiddenNouns };
  const system = await withIdentity(context, piece, composeSeedSystemPrompt(request));

  const ask = (user: string) => askForSeeds(context, system, user);
  const seeds = (await ask(composeSeedRequest(piece, request))).slice(0, seedCount);
  // Only a first answer without any seed is an error. Too few are topped up, and if they stay too
  // few they are accepted.
  if (seeds.length === 0) {
    throw new Error(
      'Seed extraction returned no usable seeds — try filling in more context (title + angle notes)',
    );
  }
  for (let attempt = 0; attempt < MAX_TOP_UP_ATTEMPTS && seeds.length < seedCount; attempt += 1) {
    // Case is ignored: 'TIDE-WATCH APP' brings nothing new beside 'tide-watch app'.
    const known = new Set(seeds.map((seed) => seed.toLowerCase()));
    const more = (await ask(composeTopUpRequest(piece, request, seeds))).filter((seed) => {
      const isNew = !known.has(seed.toLowerCase());
      // Also catches a phrase that comes twice within one answer.
      known.add(seed.toLowerCase());
      return isNew;
    });
    if (more.length === 0) break;
    seeds.push(...more.slice(0, seedCount - seeds.length));
  }
  // Dropped seeds are not replaced: of four seeds with two forbidden ones, two are returned.
  return { ...dropForbidden(seeds, forbiddenNouns), forbiddenNouns, originalSeeds: seeds };
}

async function askForSeeds(context: WritingContext, system: string, user: string): Promise<string[]> {
  const { text } = await askWritingModel(context, {
    system,
    user,
    feature: 'content-writing-seed-extraction',
  });
  return (parseModelList(text) ?? []).map((seed) => textOf(seed).trim()).filter(Boolean);
}

/** The model was told, but keeps to it only as a rule. */
function dropForbidden(
  originalSeeds: string[],
  forbiddenNouns: string[],
): Pick<SeedsAnswer, 'seeds' | 'droppedSeeds'> {
  const forbidden = new Set(forbiddenNouns.map((noun) => noun.toLowerCase()));
  const seeds: string[] = [];
  const droppedSeeds: DroppedSeed[] = [];
  for (const seed of originalSeeds) {
    const words = seed.toLowerCase().split(/\s+/);
    // Signs are removed before comparing, so 'tide-watch' meets the forbidden 'tidewatch'. The
    // reason still quotes the word with its signs, such as 'helmsman,'.
    const offending = words.find((word) => forbidden.has(word.replace(/[^\p{L}\p{N}]/gu, '')));
    if (offending) droppedSeeds.push({ seed, reason: `contains forbidden term "${offending}"` });
    else seeds.push(seed);
  }
  return { seeds, droppedSeeds };
}
