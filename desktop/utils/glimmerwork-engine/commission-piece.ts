/*
 * Takes a request for a piece of art through to a saved HTML page. The request is first turned
 * into an artist and a set of wishes, from which the prompt is built; the model's reply is then
 * parsed, checked, described in a manifest and stored. Refusals end the work at the stage where it
 * fails, and nothing is saved before a reply with HTML has come. The same wishes feed both the
 * prompt and the manifest, so the record matches what was asked.
 */
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { cutText } from '../../../src/shared/cut-text.js';
import {
  type CommissionedPiece,
  type GlimmerworkArtist,
  MAX_CATEGORY_LENGTH,
} from '../../../src/shared/glimmerwork.js';
import { CLOUD_PROVIDERS, type CloudProvider } from '../../../src/shared/models/catalog.js';
import { type JsonRecord, listOf, ownValue, textOf } from '../../../src/shared/records.js';
import { Refusal } from '../http/refusal.js';
import { askCloudArtist, askLocalArtist } from './ask-artist.js';
import { buildPrompt, type CommissionWishes } from './commission-prompt.js';
import { drawHand, handToSeeds, makeRng, normalizeMode } from './hands.js';
import { savePiece, slugify } from './piece-library.js';
import { buildManifest } from './piece-manifest.js';
import { parseResponse, validatePiece } from './read-reply.js';
import { readRecentHistory } from './recent-history.js';

type StudioServices = {
  libraryDir: string;
  applicationVersion: string;
  getModelForProvider(provider: string): string;
  getOrchestratorModel(): string;
  debugLog: DebugLog;
};

/**
 * The limit for seeds chosen in the request; a hand that is drawn here isn't cut to it.
 */
const MAX_SEEDS = 8;

const ARTISTS: Record<string, string> = {
  'claude-opus-5': 'Claude Opus 5',
  'claude-opus-4-8': 'Claude Opus 4.8',
  'claude-opus-4-7': 'Claude Opus 4.7',
  'claude-fable-5': 'Claude Fable 5',
  'claude-sonnet-5': 'Claude Sonnet 5',
  'claude-haiku-4-5': 'Claude Haiku 4.5',
  'gpt-5': 'GPT-5',
  'gemini-3-pro': 'Gemini 3 Pro',
  'grok-4': 'Grok 4',
};

/** In the order in which they are offered. */
export const ARTIST_FAMILIES: { id: CloudProvider; name: string }[] = [
  { id: 'anthropic', name: 'Claude' },
  { id: 'openai', name: 'GPT' },
  { id: 'google', name: 'Gemini' },
  { id: 'xai', name: 'Grok' },
];

const LOCAL_ARTIST: GlimmerworkArtist = { id: 'local', label: 'a local model', provider: 'local' };

/** The reply came, but holds no piece. */
export class NoPieceError extends Refusal {
  /**
   * The reasons found by the check travel with the refusal, apart from the fixed message, so that
   * whoever catches it can tell them.
   */
  constructor(readonly reasons: string[]) {
    super(422, 'No complete HTML piece was found — the reply may have been cut short. Try again?');
  }
}

/** Has a model make a piece of art, and keeps it in the library. */
export async function commissionPiece(
  services: StudioServices,
  request: JsonRecord,
): Promise<CommissionedPiece> {
  const { libraryDir, applicationVersion, getModelForProvider, getOrchestratorModel, debugLog } = services;
  const wanted = request.provider || 'anthropic';
  const cloud = ARTIST_FAMILIES.find(({ id }) => id === wanted);
  // An unknown provider is refused before the history is read or a model is asked. A missing or
  // empty one has already become 'anthropic'.
  if (!cloud && wanted !== 'local') throw new Refusal(400, `Unknown provider: ${wanted}`);

  const model = cloud ? creditOf(getModelForProvider(cloud) || cloud, cloud) : LOCAL_ARTIST;
  const category = readCategory(request.category);
  // The history is read for the cleaned category, the same one that goes into the prompt.
  // `compact` is set for the local model only.
  const wishes: CommissionWishes = {
    ...readWishes(request, category, !cloud),
    history: await readRecentHistory(libraryDir, category),
    modelLabel: model.label,
    compact: !cloud,
  };
  const prompt = buildPrompt(wishes);
  debugLog(`[Glimmerwork] ${wishes.mode} piece commissioned from ${model.provider} (${model.id})`);
  const answer = cloud
    ? await askCloudArtist(prompt, { provider: cloud, model: model.id, debugLog })
    : await askLocalArtist(prompt, { preferredModel: getOrchestratorModel() });
  // A reported error and an empty reply are both answered with 502, as failures of the model's
  // side; a reply with text but no piece gets 422 further down.
  if ('error' in answer) throw new Refusal(502, answer.error);
  if (!answer.text) throw new Refusal(502, 'The model returned no content. Try again?');

  const parsed = parseResponse(answer.text);
  // The check runs even when there is no HTML, because its reasons are needed for the refusal
  // below. Findings about a piece that does exist don't stop it from being saved: they are
  // returned with it.
  const { needsAttention, reasons } = validatePiece(parsed.html);
  if (!parsed.html) {
    debugLog(`[Glimmerwork] no piece in a reply of ${answer.text.length} characters`);
    throw new NoPieceError(reasons);
  }
  const manifest = buildManifest({
    slug: slugify(parsed.title, parsed.html),
    ...{ parsed, wishes, model },
    projectId: textOf(request.projectId) || null,
    generatorVersion: applicationVersion,
  });
  // The slug in the answer is the one that `savePiece` returns, not the one proposed in the
  // manifest, so callers must use this one to find the piece.
  const { slug } = await savePiece(libraryDir, parsed.html, manifest);
  debugLog(`[Glimmerwork] piece saved, ${reasons.length} findings`);
  const { title, statement } = manifest;
  const { seeds } = wishes;
  return { success: true, slug, title, statement, model, category, seeds, needsAttention, reasons };
}

export function readCategory(value: unknown): string {
  // Trimming comes before cutting, so leading blanks don't use up the length. Anything that leaves
  // no text becomes 'beautiful'.
  return cutText(textOf(value).toLowerCase().trim(), MAX_CATEGORY_LENGTH) || 'beautiful';
}

/** An integer, from which chance can be told again. */
export function readSeed(value: unknown): number {
  // Any integer is kept, also 0 and negative ones. A text such as '42' is no integer and gets a
  // random seed, from 0 to 0xfffffffe.
  return Number.isInteger(value) ? (value as number) : Math.floor(Math.random() * 0xffffffff);
}

function readWishes(request: JsonRecord, category: string, isLocal: boolean) {
  // A small model cannot build a world.
  const mode = isLocal ? 'open' : normalizeMode(request.mode ?? 'world');
  const numericSeed = readSeed(request.numericSeed);
  // Blank seeds are dropped before the cut, so they don't take up places: ten seeds of which three
  // are blank leave seven, and none is lost to the limit.
  const chosen = listOf(request.seeds)
    .map(textOf)
    .filter((seed) => seed.trim())
    .slice(0, MAX_SEEDS);
  // A hand is drawn only if no usable seed was given and `noSeeds` isn't exactly true; with
  // `noSeeds` the list stays empty. The draw uses the numeric seed that is also returned, which
  // ties the hand to it.
  const drawsHand = chosen.length === 0 && request.noSeeds !== true;
  return {
    category,
    custom: Boolean(request.custom),
    guidance: textOf(request.guidance),
    mode,
    numericSeed,
    seeds: drawsHand ? handToSeeds(drawHand(category, makeRng(numericSeed), mode)) : chosen,
  };
}

function creditOf(id: string, provider: CloudProvider): GlimmerworkArtist {
  return { id, label: ownValue(ARTISTS, id) ?? `${ARTIST_FAMILIES[provider]} (${id})`, provider };
}
