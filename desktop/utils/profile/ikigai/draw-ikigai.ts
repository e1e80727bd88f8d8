/*
 * Draws a new ikigai from gathered material and merges it with the stored one. Material is
 * collected first, and too little of it ends the work before a model is asked. The answer is
 * parsed against the same material, as its citations refer to places in those lists. The merge
 * runs inside the store's update, on the document as it stands then; the store also fills in the
 * empty `updatedAt`. Every failure of the model call reaches the caller as a refusal.
 */
import type { DebugLog } from '#base/debug-log.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import type { IkigaiCenter, IkigaiDocument } from '#shared/profile/ikigai.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { NotebookManager } from '../../knowledge/notebook/notebook-types.js';
import { askForLongText, mayThink } from '../../models/chat/ask-provider.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import type { WriteText } from '../../models/model-policy/write-text.js';
import { Refusal } from '../../system/http/refusal.js';
import { gatherMaterial } from './gather-material.js';
import { buildIkigaiPrompt, IKIGAI_SYSTEM_PROMPT } from './ikigai-prompt.js';
import { isKept, itemsOf, mapRegions, toRegions } from './ikigai-regions.js';
import type { IkigaiStore } from './ikigai-store.js';
import { readSynthesis, type Synthesis } from './read-synthesis.js';

type DrawServices = {
  ikigai: IkigaiStore;
  notebookManager: Pick<NotebookManager, 'searchPages'>;
  activeProfileId: string;
  getModelForProvider(provider: string): string;
  writeText: WriteText;
  debugLog: DebugLog;
};

/**
 * Seven minutes, as a long answer is asked for in one go.
 */
const GEN_TIMEOUT_MS = 7 * 60_000;
const MAX_TOKENS = 12_000;
/** Of one kind of material at least. */
const MIN_ENTRIES = 3;

/** Has a model draw the user's ikigai anew, around what the user has kept of the last one. */
export async function drawIkigai(services: DrawServices, provider: CloudProvider): Promise<IkigaiDocument> {
  const { ikigai, getModelForProvider, debugLog } = services;
  const material = await gatherMaterial(services);
  const { keystones, timeline, notebook } = material;
  const sources = { keystones: keystones.length, timeline: timeline.length, notebook: notebook.length };
  // The largest count decides, not the sum: 2 keystones, 2 observations and 2 excerpts are
  // refused, while 3 keystones alone are enough.
  if (Math.max(...Object.values(sources)) < MIN_ENTRIES) {
    throw new Refusal(
      422,
      "There isn't enough material yet to draw an honest ikigai — approve some keystones, import your notes, or let a few conversations accumulate.",
      { isTooEarly: true },
    );
  }

  // Without a model set for the provider, the provider's own name is passed as the model.
  const model = getModelForProvider(provider) || provider;
  // Serves just the prompt, so that the model can build around the kept entries. The merge below
  // must not use it, since it may be out of date by then.
  const known = await ikigai.read();
  debugLog(`[Ikigai] generating via ${provider} (${model})`);
  const {
    text,
    isTruncated,
    model: drawnBy,
  } = await askForLongText(services, {
    model,
    thinks: mayThink(model),
    system: IKIGAI_SYSTEM_PROMPT,
    prompt: buildIkigaiPrompt(material, known && itemsOf(known), model),
    maxTokens: MAX_TOKENS,
    feature: 'ikigai',
    timeoutMs: GEN_TIMEOUT_MS,
  }).catch((error) => {
    // An empty answer gets a message of its own; other errors pass on their text. Both become a
    // 502.
    const isEmpty = error instanceof NoTextError && error.reason === 'empty';
    throw new Refusal(502, isEmpty ? 'The model returned no synthesis. Try again?' : errorMessage(error));
  });
  // Being cut off is not a failure in itself: a truncated answer that can still be read is used,
  // and `isTruncated` only chooses the message when it cannot.
  const synthesis = readSynthesis(text, material);
  if (!synthesis) {
    throw new Refusal(
      422,
      isTruncated
        ? 'The answer of the model was too long and broke off — try again, or with another model?'
        : 'The synthesis came back in a shape that could not be read — try again?',
    );
  }

  // Minutes have passed, in which the user may have edited the old one.
  return ikigai.redraw((stored) => ({
    schema: 'ikigai@1',
    version: (stored?.version || 0) + 1,
    updatedAt: '',
    model: { id: drawnBy, provider },
    ...toRegions(withKeptItems(synthesis, stored)),
    center: renewCenter(synthesis, stored?.center),
    reflection: synthesis.reflection,
    guidingStar: stored?.guidingStar === true,
    sources,
  }));
}

/**
 * Guarantees the kept entries whether or not the model repeated them as asked. With "Baking bread"
 * kept and "baking bread " and "Teaching" drawn, the region becomes "Baking bread", "Teaching".
 * The stored item wins, with its id, lock and evidence.
 */
function withKeptItems({ items }: Synthesis, stored: IkigaiDocument | null) {
  if (!stored) return items;
  const comparable = ({ text }: { text: string }) => text.trim().toLowerCase();
  return mapRegions((region) => {
    // Taken from the stored document, so entries that are neither locked nor the user's own drop
    // out here.
    const kept = itemsOf(stored)[region].filter(isKept);
    const texts = new Set(kept.map(comparable));
    return [...kept, ...items[region].filter((item) => !texts.has(comparable(item)))];
  });
}

/** The user's own statement stays; the new one stands beside it. */
function renewCenter({ center }: Synthesis, stored?: IkigaiCenter): IkigaiCenter {
  // A center the user has not edited is simply replaced.
  if (!stored?.editedByUser) return { ...center, editedByUser: false };
  // With an edited center, a new statement replaces the old suggestion; an empty one leaves the
  // earlier suggestion standing.
  return { ...stored, suggestion: center.statement || stored.suggestion || null };
}
