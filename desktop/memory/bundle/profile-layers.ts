import { dirname } from 'node:path';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { openSelfNotes, type SelfNotes } from '../../utils/assistant/lumora-identity/identity-notes.js';
import { createIkigaiStore } from '../../utils/profile/ikigai/ikigai-store.js';
import type { MemoryServices } from '../pipeline-context.js';
import { type Genus, genusFromPath } from './genus.js';
import { createPiece, type Layer } from './pieces.js';

type SelfNote = { label: string; content: string; timestamp: unknown };

const LONG_DATE = { month: 'long', day: 'numeric', year: 'numeric' } as const;

/** The day, and what the profile's own files say for every conversation. */
export function createProfileLayers({
  resolvedPaths,
  clock,
}: Pick<MemoryServices, 'resolvedPaths' | 'clock'>) {
  const environment: Layer = async () => {
    const today = new Date(clock.now()).toLocaleDateString('en-US', { weekday: 'long', ...LONG_DATE });
    return createPiece('environment', 'current date/weekday anchor', `Today is ${today}.`);
  };

  const selfNote: Layer = async ({ reqPath }) => {
    const genus = genusFromPath(reqPath);
    const note = pickSelfNote(await openSelfNotes(dirname(resolvedPaths.memoryPath)).read(), genus);
    if (!note) return undefined;
    const content = `### ${note.label}\n[${formatNoteDate(note.timestamp)}]: ${note.content}`;
    return createPiece('self-note', `self-note for ${genus} from Dream Cycle`, content);
  };

  const guidingStar: Layer = async () => {
    const profileRoot = dirname(resolvedPaths.memoryPath);
    const ikigai = await createIkigaiStore({ profileRoot, clock }).read();
    const statement = ikigai?.guidingStar === true ? textOf(ikigai.center.statement).trim() : '';
    if (!statement) return undefined;
    return createPiece(
      'guiding-star',
      'ikigai center statement (user opted in via the Ikigai view)',
      `### Guiding Star\nThe user's ikigai — a self-approved statement of purpose they chose to carry into conversations: "${statement}"`,
    );
  };

  return { environment, selfNote, guidingStar };
}

/** Notes are kept by model family, newest first. Older profiles hold one plain list for all. */
function pickSelfNote(notes: SelfNotes, genus: Genus): SelfNote | undefined {
  if (notes._legacy) return labelFirst(notes._legacy, 'From Your Last Self');
  const converged = labelFirst(notes.lumora, 'From Your Converged Self');
  if (genus === 'lumora') return converged;
  return labelFirst(notes[genus], `From Your Last Self (${genus})`) ?? converged;
}

function labelFirst(notes: unknown, label: string): SelfNote | undefined {
  const note: unknown = Array.isArray(notes) ? notes[0] : undefined;
  if (!isRecord(note) || typeof note.content !== 'string' || !note.content) return undefined;
  return { label, content: note.content, timestamp: note.timestamp };
}

function formatNoteDate(timestamp: unknown): string {
  const date = new Date(typeof timestamp === 'string' ? timestamp : Number.NaN);
  return Number.isNaN(date.getTime()) ? 'recently' : date.toLocaleDateString('en-US', LONG_DATE);
}
