import { type CommissionedPiece, MAX_CATEGORY_LENGTH } from '#shared/graph/glimmerwork.js';
import { cutText } from '#shared/texts/cut-text.js';
import { type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../system/http/refusal.js';
import { findArtist } from './artists.js';
import { type ArtistServices, askArtist } from './ask-artist.js';
import { buildPrompt, type CommissionWishes } from './commission-prompt.js';
import { drawHand, handToSeeds, makeRng, normalizeMode } from './hands.js';
import { savePiece, slugify } from './piece-library.js';
import { buildManifest } from './piece-manifest.js';
import { parseResponse, validatePiece } from './read-reply.js';
import { readRecentHistory } from './recent-history.js';

type StudioServices = ArtistServices & {
  libraryDir: string;
  applicationVersion: string;
  getModelForProvider(provider: string): string;
};

const MAX_SEEDS = 8;

/** Has a model make a piece of art, and keeps it in the library. */
export async function commissionPiece(
  services: StudioServices,
  request: JsonRecord,
  signal: AbortSignal,
): Promise<CommissionedPiece> {
  const { libraryDir, applicationVersion, getModelForProvider, debugLog } = services;
  const wanted = request.provider || 'anthropic';
  const model = findArtist(wanted, getModelForProvider);
  if (!model) throw new Refusal(400, `Unknown provider: ${wanted}`);

  const isLocal = model.provider === 'local';
  const category = readCategory(request.category);
  const wishes: CommissionWishes = {
    ...readWishes(request, category, isLocal),
    history: await readRecentHistory(libraryDir, category),
    modelLabel: model.label,
    compact: isLocal,
  };
  debugLog(`[Glimmerwork] ${wishes.mode} piece commissioned from ${model.provider} (${model.id})`);
  const answer = await askArtist(model, buildPrompt(wishes), services, signal);
  signal.throwIfAborted();
  if ('error' in answer) throw new Refusal(502, answer.error);
  if (!answer.text) throw new Refusal(502, 'The model returned no content. Try again?');

  const { model: madeBy = model.id } = answer;
  const artist = findArtist(wanted, () => madeBy) ?? model;
  const parsed = parseResponse(answer.text);
  const { needsAttention, reasons } = validatePiece(parsed.html);
  if (!parsed.html) {
    debugLog(`[Glimmerwork] no piece in a reply of ${answer.text.length} characters`);
    throw new Refusal(
      422,
      'No complete HTML piece was found — the reply may have been cut short. Try again?',
      { reasons },
    );
  }
  const manifest = buildManifest({
    slug: slugify(parsed.title, parsed.html),
    ...{ parsed, wishes, model: artist },
    projectId: textOf(request.projectId) || null,
    place: textOf(request.place) || null,
    needsAttention,
    generatorVersion: applicationVersion,
  });
  const { slug } = await savePiece(libraryDir, parsed.html, manifest);
  debugLog(`[Glimmerwork] piece saved, ${reasons.length} findings`);
  const { title, statement } = manifest;
  const { seeds } = wishes;
  return { success: true, slug, title, statement, model: artist, category, seeds, needsAttention, reasons };
}

export function readCategory(value: unknown): string {
  return cutText(textOf(value).toLowerCase().trim(), MAX_CATEGORY_LENGTH) || 'beautiful';
}

/** An integer, from which chance can be told again. */
export function readSeed(value: unknown): number {
  return Number.isInteger(value) ? (value as number) : Math.floor(Math.random() * 0xffffffff);
}

function readWishes(request: JsonRecord, category: string, isLocal: boolean) {
  // A small model cannot build a world.
  const mode = isLocal ? 'open' : normalizeMode(request.mode ?? 'world');
  const numericSeed = readSeed(request.numericSeed);
  const chosen = listOf(request.seeds)
    .map(textOf)
    .filter((seed) => seed.trim())
    .slice(0, MAX_SEEDS);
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
