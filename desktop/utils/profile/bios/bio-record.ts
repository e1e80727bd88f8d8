import {
  type BioPerspective,
  type BioPreset,
  type BioRecord,
  type BioRefinement,
  type BioSource,
  normalizeTargetWords,
  PRESET_WORDS,
} from '#shared/profile/bios.js';
import { cutText } from '#shared/texts/cut-text.js';
import { randomLetters } from '#shared/values/random-id.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { findLoss, isHeld, type TextChange } from '../../system/texts/replace-text.js';

const PRESETS: readonly BioPreset[] = ['byline', 'short-bio', 'about-page'];
const PERSPECTIVES: readonly BioPerspective[] = ['first-person', 'third-person'];

const MAX_TITLE_LENGTH = 200;
const MAX_ID_LENGTH = 79;

/** An id also names a file, so it must not lead out of its folder. */
export function isSafeBioId(id: unknown): id is string {
  return typeof id === 'string' && id.length <= MAX_ID_LENGTH && /^bio_\w+$/.test(id);
}

export function defaultSources(): Record<BioSource, boolean> {
  return {
    wayfold: true,
    lumoraIdentity: true,
    keystones: true,
    timeline: true,
    projects: false,
    notebook: false,
  };
}

export function readPreset(value: unknown): BioPreset | undefined {
  return PRESETS.find((preset) => preset === value);
}

export function readPerspective(value: unknown): BioPerspective | undefined {
  return PERSPECTIVES.find((perspective) => perspective === value);
}

export function cutTitle(title: string): string {
  return cutText(title, MAX_TITLE_LENGTH);
}

/** What is not known falls back to the usual. */
export function defaultBio(preset: unknown, perspective: unknown, nowMs: number): BioRecord {
  const now = new Date(nowMs).toISOString();
  return {
    id: `bio_${nowMs}_${randomLetters(6)}`,
    title: '',
    preset: readPreset(preset) ?? 'about-page',
    perspective: readPerspective(perspective) ?? 'first-person',
    directive: '',
    sources: defaultSources(),
    draft: '',
    targetWords: null,
    createdAt: now,
    updatedAt: now,
    refinementHistory: [],
  };
}

/** A bio as it is stored. Older ones lack fields, and newer ones may have more, which are kept. Throws without an id. */
export function parseBio(value: unknown): BioRecord {
  if (!isRecord(value) || typeof value.id !== 'string' || !value.id) throw new Error('Not a bio');
  const { sources, refinementHistory } = value;
  return {
    ...value,
    id: value.id,
    title: textOf(value.title),
    preset: readPreset(value.preset) ?? 'about-page',
    perspective: readPerspective(value.perspective) ?? 'first-person',
    directive: textOf(value.directive),
    // Only this application writes what is within.
    sources: isRecord(sources) ? (sources as BioRecord['sources']) : defaultSources(),
    draft: textOf(value.draft),
    targetWords: normalizeTargetWords(value.targetWords),
    createdAt: textOf(value.createdAt),
    updatedAt: textOf(value.updatedAt),
    refinementHistory: Array.isArray(refinementHistory)
      ? (refinementHistory.filter(isRecord) as BioRefinement[])
      : [],
  };
}

export function effectiveTargetLength({ targetWords, preset }: BioRecord): number {
  return targetWords ?? PRESET_WORDS[preset];
}

type DraftChange = Omit<TextChange, 'stored'> & {
  /** What was asked for, as the history tells it. */
  instruction: string;
};

/** The only way to a new draft: what nobody could type back stays in the history. */
export function replaceBioDraft(
  bio: BioRecord,
  { instruction, ...change }: DraftChange,
  nowMs: number,
): void {
  const before = bio.draft;
  const loss = findLoss({ stored: before, ...change });
  // The user gets back to what was before a change, and never to what came of it.
  const earlier = bio.refinementHistory.map((entry) => entry.before);
  if (loss && !isHeld(loss, before, earlier)) {
    bio.refinementHistory.push(createRefinement({ instruction, before, after: change.next }, nowMs));
  }
  bio.draft = change.next;
}

/** What came of a draft that did not come to its end. It takes no other's place, and stands in the history then. */
export function keepHalfBioDraft(bio: BioRecord, half: string, nowMs: number): void {
  if (!bio.draft.trim()) bio.draft = half;
  else {
    const instruction = 'A draft without its end';
    bio.refinementHistory.push(createRefinement({ instruction, before: half, after: bio.draft }, nowMs));
  }
}

export function createRefinement(
  refinement: Pick<BioRefinement, 'instruction' | 'before' | 'after'>,
  nowMs: number,
): BioRefinement {
  return { id: `r_${nowMs}_${randomLetters(4)}`, timestamp: new Date(nowMs).toISOString(), ...refinement };
}
