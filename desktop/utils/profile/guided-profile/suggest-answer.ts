/*
 * Drafts a suggested answer to one profile question. Memories that fit the question and the extra
 * context are gathered first, then written into the prompts of a single model call, whose answer
 * is returned as a list or a text along with what went into it. A failed memory search merely
 * leaves the prompt poorer, while a missing model, a failed or cut off call, or an answer that
 * cannot be used ends in a Refusal with status 502.
 */
import type { GuidedSuggestion, SuggestionRequest } from '#shared/profile/guided-profile.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, ownValue } from '#shared/values/unknown-values.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { wordsOf } from '../../models/model-output/field-text.js';
import { parseModelList } from '../../models/model-output/parse-model-list.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import { effectiveFor, LOCAL_ANY } from '../../models/model-policy/resolve-model.js';
import { Refusal } from '../../system/http/refusal.js';
import {
  type ExtraContextServices,
  gatherExtraContextSources,
  KEYSTONES_HEADING,
  TIMELINE_HEADING,
} from '../context-profile/extra-context.js';
import { type ProfileWriterServices, pickCloudModel } from '../profile-summary/profile-writer.js';
import { writeSuggestionPrompt, writeSuggestionTask } from './suggestion-prompt.js';

type SuggestionServices = ProfileWriterServices & ExtraContextServices;

/** What to look for among the memories. Other questions are looked for by their own words. */
const QUERIES: Record<string, string> = {
  name: 'user name identity who am I',
  profession: 'profession role job title career occupation',
  primary_focus: 'current focus goals priorities main project working on',
  domains: 'expertise skills domains knowledge areas specialization',
  tools: 'tools software stack IDE editor workflow technology',
  tools_notes: 'tool preferences workflow style tooling approach',
  values: 'values principles priorities important beliefs ethics',
  working_notes: 'working style collaboration patterns preferences habits',
};
const MAX_MEMORIES = 20;
/**
 * Together with the limit above, this keeps the memories to about 8,000 characters of the prompt
 * (20 times 400).
 */
const MAX_MEMORY_LENGTH = 400;
const DEFAULT_LIST_MAX = 5;

/** Drafts the answer to one question from what is known of the user. Nothing is stored. */
export async function suggestAnswer(
  services: SuggestionServices,
  request: SuggestionRequest,
): Promise<GuidedSuggestion> {
  const { questionId, prompt, inputType, listMax, includeKeystones, includeTimeline } = request;
  const memories = await findMemories(services, ownValue(QUERIES, questionId) ?? prompt);
  const extraContext = await gatherExtraContextSources(services, { includeKeystones, includeTimeline });
  // A listMax of 0 or none becomes 5. The same fallback is used for the cut below, and the two
  // must agree, or the model is asked for one number of items and the user gets another.
  const answer = await askModel(services, {
    system: writeSuggestionTask({ ...request, listMax: listMax || DEFAULT_LIST_MAX }),
    prompt: writeSuggestionPrompt({
      question: prompt,
      memories: memories.map((memory) => cutText(writeForModels(memory), MAX_MEMORY_LENGTH)),
      extraContext,
    }),
  });
  // The model may write more items than it was asked for, so the list is cut: with a listMax of 3,
  // five items become the first three. The source counts tell what the prompt held, not what the
  // model made use of. The two flags look for the headings in the gathered text, not at what the
  // request asked for.
  return {
    suggestion:
      inputType === 'list' ? toItems(answer).slice(0, listMax || DEFAULT_LIST_MAX) : readText(answer),
    sourcesUsed: memories.length,
    extraSourcesUsed: {
      keystones: extraContext.includes(KEYSTONES_HEADING),
      timeline: extraContext.includes(TIMELINE_HEADING),
    },
  };
}

/** By meaning, or else by words. The model can do without them. */
async function findMemories(services: SuggestionServices, query: string): Promise<StoredEntry[]> {
  // A failed search by meaning counts as an empty one and so leads on to the search by words. If
  // that fails as well, even for a single word, the hits found up to then are lost and the
  // suggestion goes on without memories.
  const { memoryManager, debugLog } = services;
  const orNothing = (): StoredEntry[] => {
    debugLog('[profile] a memory search for a suggestion failed');
    return [];
  };
  const found = await memoryManager.hybridSearch(query, { max: MAX_MEMORIES }).catch(orNothing);
  return found.length > 0 ? found : findByWords(services, query).catch(orNothing);
}

/** Hardly a memory holds most words of a query, which names one thing in many ways: those with more of them come first. */
async function findByWords({ memoryManager }: SuggestionServices, query: string): Promise<StoredEntry[]> {
  // Keyed by id, so an entry found by several words stands once with a count. For "tools software
  // stack", an entry found by "tools" and "stack" counts 2 and comes before one found by
  // "software" alone. The sort is stable, so entries with equal counts stay in the order in which
  // they were first found.
  const hits = new Map<string, { entry: StoredEntry; count: number }>();
  for (const word of query.split(' ')) {
    for (const entry of await memoryManager.wordSearch(word, { max: MAX_MEMORIES })) {
      hits.set(entry.id, { entry, count: (hits.get(entry.id)?.count ?? 0) + 1 });
    }
  }
  return [...hits.values()]
    .sort((a, b) => b.count - a.count)
    .slice(0, MAX_MEMORIES)
    .map(({ entry }) => entry);
}

async function askModel(
  { settingsManager, writeText, debugLog }: SuggestionServices,
  texts: { system: string; prompt: string },
): Promise<string> {
  const model = chooseModel(settingsManager.getSettings());
  if (!model) throw new Refusal(502, 'No LLM provider configured. Add an API key in Settings.');
  const { text, isTruncated } = await writeText({
    ...texts,
    model,
    maxTokens: 1024,
    route: '/api/profile/suggest',
    feature: model === LOCAL_ANY ? 'profile-finalize' : 'profile-suggest',
  }).catch((error: unknown) => {
    debugLog('[profile] no suggestion from the model');
    // An empty answer gets a message of its own; other failures pass on the text of their error.
    const isEmpty = error instanceof NoTextError && error.reason === 'empty';
    throw new Refusal(
      502,
      isEmpty ? 'LLM returned empty response.' : `LLM call failed: ${errorMessage(error)}`,
    );
  });
  // A text that broke off would otherwise pass for a complete answer.
  if (isTruncated) throw new Refusal(502, 'LLM call failed: the answer was too long and broke off');
  return text;
}

/** The user waits for the answer, so the model of their chats writes it, not that of background work. */
function chooseModel(settings: SettingsValues): string | null {
  if (isLocalModelId(effectiveFor('profileProse', settings))) return LOCAL_ANY;
  // The processing model is blanked in a copy, so the settings themselves stay as they are.
  return pickCloudModel({ ...settings, processingModel: '' });
}

/** Whoever takes it over would store a refusal as their own answer. */
function readText(answer: string): string {
  try {
    return requireWrittenText(answer);
  } catch (error) {
    throw new Refusal(502, errorMessage(error));
  }
}

function toItems(answer: string): string[] {
  // An answer that is no list is split at line breaks and semicolons: "TypeScript; SQLite" gives
  // two items, while "TypeScript, SQLite" stays one. It goes through readText first, so a text
  // that fails there is refused instead of being split into items. An empty list that did parse
  // stays empty.
  const items = parseModelList(answer) ?? readText(answer).split(/[\n;]/);
  return items.map((item) => wordsOf(item).trim()).filter(Boolean);
}
