import { HOUR_MS } from '#shared/values/durations.js';
import { listToldPassages, notePassages, type ToldPassage } from '#store/privacy/told-passages.js';
import { isArchived } from '#store/records/memory-entry.js';
import { formatHour } from '../../utils/models/chat/system-anchor.js';
import { listOutsideSources, noteRecalledTexts } from '../../utils/tools/consent/outside-texts.js';
import { type BundlePiece, createPiece, listQuoted } from '../bundle/pieces.js';
import type { MemoryServices } from '../pipeline-context.js';

/** What a model was told at the beginning of a conversation, and is told again with every question. */
export type Opening = {
  preface: string;
  beganAtMs: number;
  /** All that memory had to say then. */
  offered: readonly BundlePiece[];
  /** The pieces that the preface holds. */
  pieces: readonly BundlePiece[];
};

type KeptOpening = Opening & {
  askedAtMs: number;
  recalled: string;
  passages: readonly ToldPassage[];
  outsideSources: readonly string[];
  /** The turns that the conversation consisted of. */
  heldTurns: readonly string[];
};

/** After that no provider knows the conversation any more, so that it may as well begin with what is known now. */
const LASTS_MS = HOUR_MS;
const MAX_OPENINGS = 100;

/**
 * Keeps the beginnings of conversations as they were told. Providers bill a fraction for what a request repeats of the one
 * before it, and all of it from the first changed letter on: so what is new is told with the newest message.
 */
export function createConversationOpenings({
  memoryManager,
  clock,
}: Pick<MemoryServices, 'memoryManager' | 'clock'>) {
  const openings = new Map<string, KeptOpening>();

  async function keep(
    conversation: string,
    opening: Opening,
    heldTurns: readonly string[] = [],
  ): Promise<void> {
    const recalled = await readRecalled(opening.offered);
    openings.delete(conversation);
    openings.set(conversation, {
      ...opening,
      recalled,
      askedAtMs: clock.now(),
      passages: [...listToldPassages()],
      outsideSources: listOutsideSources(),
      heldTurns,
    });
    if (openings.size > MAX_OPENINGS) openings.delete(openings.keys().next().value!);
  }

  /** Undefined where something of it holds no longer: what the user has deleted or changed is told to nobody again. */
  async function find(
    conversation: string,
    offered: readonly BundlePiece[],
    heldTurns: readonly string[] = [],
  ): Promise<Opening | undefined> {
    const opening = openings.get(conversation);
    if (!opening || clock.now() - opening.askedAtMs > LASTS_MS) return undefined;
    if (!opening.heldTurns.every((id) => heldTurns.includes(id))) return undefined;
    const holds = opening.offered.every((piece) => stillHolds(piece, offered));
    if (!holds || (await readRecalled(opening.offered)) !== opening.recalled) return undefined;
    opening.askedAtMs = clock.now();
    notePassages(opening.passages);
    noteRecalledTexts(...opening.outsideSources);
    return opening;
  }

  async function readRecalled(pieces: readonly BundlePiece[]): Promise<string> {
    const contents = listQuoted(pieces).map(async (id) => {
      const memory =
        (await memoryManager.getMemory(id)) ??
        (await memoryManager.notebookResolver?.(id.replace(/^nb_/, '')).catch(() => undefined));
      return memory && !isArchived(memory) ? memory.content : null;
    });
    return JSON.stringify(await Promise.all(contents));
  }

  return { keep, find };
}

/** What has come since the beginning, and what is recalled for this very question. */
export function findNews({ offered: known }: Opening, offered: readonly BundlePiece[]): BundlePiece[] {
  return offered.flatMap((piece) => {
    const { layer, reason, content } = piece;
    const before = known.find((other) => other.layer === layer)?.content;
    // The hour tells the day.
    if (layer === 'environment' || before === content) return [];
    if (before === undefined || layer === 'threadBrief') return [piece];
    const added = pickNewLines(content, before);
    return added ? [createPiece(layer, `${reason}, as far as new`, added)] : [];
  });
}

/** The lines that are new, each below the heading that it belongs to. */
function pickNewLines(text: string, before: string): string {
  const known = linesOf(before);
  const picked: string[] = [];
  let heading: string | undefined;
  for (const line of text.split('\n')) {
    if (line.startsWith('#')) heading = line;
    if (!line.trim() || known.has(line)) continue;
    if (heading && heading !== line) picked.push(heading);
    heading = undefined;
    picked.push(line);
  }
  return picked.join('\n');
}

/** What goes along with the newest message. Empty when all is as it was. */
export function writeAside({ beganAtMs }: Opening, news: readonly BundlePiece[], nowMs: number): string {
  const hour = formatHour(new Date(nowMs));
  const time = hour === formatHour(new Date(beganAtMs)) ? [] : [`It is now ${hour}.`];
  const parts = [...time, ...news.map(({ content }) => content)];
  if (parts.length === 0) return '';
  return ['[Memory Context — auto-injected]\nNew since this conversation began:', ...parts].join('\n\n');
}

function stillHolds({ layer, content }: BundlePiece, offered: readonly BundlePiece[]): boolean {
  if (layer === 'environment' || layer === 'relevantMemories') return true;
  const now = offered.find((piece) => piece.layer === layer);
  if (!now || layer === 'threadBrief') return now !== undefined;
  const lines = linesOf(now.content);
  return content.split('\n').every((line) => lines.has(line));
}

function linesOf(text: string): ReadonlySet<string> {
  return new Set(text.split('\n'));
}
