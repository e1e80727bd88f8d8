/*
 * Asks a language model which redaction categories each keystone or note sentence touches. The
 * function that `createKeystoneClassifier` returns drops project keystones, hashes the rest and
 * hands back the remembered promise when the hash is the same; otherwise it starts
 * `classifyKeystones`. There a few workers draw batches from one shared iterator and write into
 * one shared map, and a batch is asked again until each of its passages has an answer. One failure
 * rejects the whole classification, aborts the calls still running and clears the memory.
 */
import { isRedactionCategory, REDACTION_CATEGORIES } from '#shared/exports/redaction-categories.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { parseCutList, parseModelList } from '../../models/model-output/parse-model-list.js';
import { hashShortly } from './short-hash.js';

/** The categories that each keystone touches, by its id. */
export type Classification = ReadonlyMap<string, readonly string[]>;

/** A keystone, or a sentence from Lumora's notes. */
type Passage = Pick<Keystone, 'id' | 'content'> & Partial<Pick<Keystone, 'scope'>>;

type WriteText = Pick<RouteContext, 'writeText'>['writeText'];

/** So many fit the answer of a small model. */
const BATCH_SIZE = 25;
const MAX_TOKENS = 3000;
const BATCHES_AT_ONCE = 4;
const MAX_CONTENT_LENGTH = 400;

const SYSTEM_TEXT = `You are tagging personal-context keystones for export to a Claude Code config file. For each keystone, return every applicable category from the fixed vocabulary below. A keystone may have several tags or none.

Categories:
${REDACTION_CATEGORIES.map(({ id, desc }) => `- ${id}: ${desc}`).join('\n')}

IMPORTANT — what NOT to tag:
- Statements of the user's relationship to AI itself (collaboration style, partnership values, how the user prefers to work with AI) are "working context". Never tag them, however warm they sound.
- Statements of stance and values (ethics, kindness, ideals about AI) are working context too. Do not tag them "vulnerability" for their aspirational language.
- General statements about interests, creative work or current perspectives are not "biographical-deep". Only specific childhood, family-origin or dated history is.

Tag conservatively. When in doubt, return an empty tags array.

Entries with an id like "note-1" are the sentences of an assistant's notes about the user. Tag these strictly: here a passing mention of family, partners, children, health, money or a worry is enough.

Return ONLY a JSON array of objects with id and tags: [{"id": "...", "tags": ["..."]}]
Use exact tag IDs from the vocabulary. Empty tags array if nothing sensitive applies.`;

/** Has a model tag keystones, and remembers its answer for as long as they stay the same. */
export function createKeystoneClassifier({ writeText }: { writeText: WriteText }) {
  // Holds the promise rather than its result, so a second call that comes while the model is still
  // answering joins the first. There is room for one set of passages: a call with others replaces
  // it.
  let known: { hash: string; tags: Promise<Classification> } | undefined;

  /** Rejects unless every keystone was judged: what was passed over would count as harmless. */
  return function classify(keystones: readonly Passage[]): Promise<Classification> {
    // Sentences from the notes carry no scope and pass. Project keystones get no entry in the map,
    // which the callers read as having no tags.
    const eligible = keystones.filter(({ scope }) => scope !== 'project');
    // Sorted, so the same keystones in another order give the same hash.
    const hash = hashShortly(JSON.stringify(eligible.map(({ id, content }) => [id, content]).sort()));
    if (known?.hash === hash) return known.tags;
    const answer = { hash, tags: classifyKeystones(eligible, writeText) };
    known = answer;
    // A failed answer is forgotten, so the next call asks anew. The comparison keeps a late
    // failure from wiping out a newer answer. The caller still sees the rejection, since it gets
    // `answer.tags` itself.
    answer.tags.catch(() => {
      if (known === answer) known = undefined;
    });
    return answer.tags;
  };
}

async function classifyKeystones(
  keystones: readonly Passage[],
  writeText: WriteText,
): Promise<Classification> {
  const tags = new Map<string, string[]>();
  // With 60 passages this makes batches of 25, 25 and 10; with none, the model is not called. It
  // has to be one iterator and not an array, or each worker would go through all batches.
  const batches = Array.from({ length: Math.ceil(keystones.length / BATCH_SIZE) }, (_, index) =>
    keystones.slice(index * BATCH_SIZE, (index + 1) * BATCH_SIZE),
  ).values();
  const stopping = new AbortController();
  try {
    await Promise.all(Array.from({ length: BATCHES_AT_ONCE }, classifyEach));
  } finally {
    // After a failure, nobody wants the others' answers.
    stopping.abort();
  }
  return tags;

  async function classifyEach() {
    for (const batch of batches) await classifyBatch(batch);
  }

  /** Asks again for those that an answer has left out, because it was too long or because it skipped them. */
  async function classifyBatch(batch: readonly Passage[]) {
    // Each round has to settle at least one passage, or it throws, so the loop ends. If 20 of 25
    // are answered, the next round asks for the other 5. An empty list of tags counts as an
    // answer, because only the presence of the id is tested.
    for (let open = batch; open.length > 0; ) {
      await askForTags(open);
      const unanswered = open.filter(({ id }) => !tags.has(id));
      if (unanswered.length === open.length) {
        throw new Error('The model did not tell which keystones are sensitive');
      }
      open = unanswered;
    }
  }

  async function askForTags(open: readonly Passage[]) {
    const { text, isTruncated } = await writeText({
      functionKey: 'memoGeneration',
      system: SYSTEM_TEXT,
      prompt: `Keystones to tag:\n\n${open.map(describeKeystone).join('\n')}`,
      maxTokens: MAX_TOKENS,
      feature: 'export-redaction-classification',
      route: '/api/export/claude-code/preview',
      signal: stopping.signal,
    });
    // An answer that cannot be parsed becomes an empty list, which settles nothing and so makes
    // `classifyBatch` throw.
    const elements = (isTruncated ? parseCutList(text) : parseModelList(text)) ?? [];
    for (const element of elements.map(recordOf)) {
      // Looked up among the passages just asked for, so ids that the model made up are ignored. An
      // element without an array of tags leaves its passage open for the next round.
      const judged = open.find(({ id }) => id === element.id);
      if (judged && Array.isArray(element.tags)) {
        tags.set(judged.id, element.tags.filter(isRedactionCategory));
      }
    }
  }
}

function describeKeystone({ id, content }: Passage): string {
  // Line breaks become spaces first, so each passage takes one line of the prompt.
  return `[id: ${id}] ${cutText(content.replace(/\s+/g, ' '), MAX_CONTENT_LENGTH)}`;
}
