import { create } from 'zustand';
import type { BioChanges, BioRecord, BioSource, GeneratedBio, RefinedBio } from '../../../../shared/bios.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { confirm } from '../../lib/confirm.js';
import { findChangedFields } from '../../lib/documents/item-fields.js';
import { createSaveQueue } from '../../lib/documents/save-queue.js';
import type { DocumentKind, TextDocument } from '../../lib/documents/text-document.js';
import { askBio, BIOS, showInList } from './bio-requests.js';

export type BioDocument = ReturnType<typeof createBioDocument>;

type BioState = {
  /** What went wrong with a step. */
  error: string | null;
  /** Who is writing the draft anew, so that nobody else can. */
  writer: 'generate' | 'refine' | 'assistant' | null;
};

const FIELDS = ['title', 'preset', 'perspective', 'directive', 'sources', 'targetWords'] as const;

export const BIO_KIND: DocumentKind<BioRecord> = {
  name: 'bio',
  format: 'markdown',
  readText: ({ draft }) => draft,
  withText: (bio, draft) => ({ ...bio, draft }),
  fields: FIELDS,
  titleOf: ({ title }) => title.trim() || 'Untitled',
  addressOf: (id) => `${BIOS}/${id}`,
  queue: createSaveQueue(),
  load: (id) => askBio<BioRecord>(`${BIOS}/${id}`, { failure: 'Could not load', method: 'GET' }),
  async save(bio, stored, text) {
    const { sources, ...changes } = findChangedFields(bio, stored, FIELDS);
    const body: BioChanges = {
      ...changes,
      // Another window may have switched the others.
      ...(sources && { sources: findChangedSources(bio, stored) }),
      ...(text && { draft: text.text, draftBase: text.base }),
    };
    return changeBio(bio.id, body);
  },
  async createAnew({ preset, perspective, title, directive, sources, targetWords, draft }) {
    const body = { preset, perspective, title };
    const { id } = await askBio<BioRecord>(BIOS, { failure: 'Could not save', body });
    return changeBio(id, { directive, sources, targetWords, draft });
  },
};

async function changeBio(id: string, body: BioChanges): Promise<BioRecord> {
  const request = { failure: 'Could not save', method: 'PATCH' as const, body };
  const answer = await askBio<BioRecord>(`${BIOS}/${id}`, request);
  showInList(answer);
  return answer;
}

/** An open bio, and what is done with it beside writing. */
export function createBioDocument(text: TextDocument<BioRecord>) {
  const state = create<BioState>(() => ({ error: null, writer: null }));
  /** Nobody misses it when the next one takes its place. */
  let generatedDraft = '';

  async function generate(): Promise<void> {
    const { draft, refinementHistory } = text.read();
    const isOwn = draft !== generatedDraft && !refinementHistory.some(({ after }) => after === draft);
    const isWanted =
      !draft.trim() ||
      !isOwn ||
      (await confirm({
        title: 'Replace this draft?',
        message: 'A new one is written in its place. Yours goes into the revision history.',
        confirmLabel: 'Generate',
      }));
    if (isWanted && (await rewrite('generate', {}, 'Generate failed'))) generatedDraft = text.read().draft;
  }

  /** Gives whether there is a new draft. */
  async function rewrite(
    writer: 'generate' | 'refine',
    body: { instruction?: string },
    failure: string,
  ): Promise<boolean> {
    if (state.getState().writer) return false;
    state.setState({ writer, error: null });
    try {
      // The server works from what is stored.
      if (!(await text.save())) return false;
      await text.rewrite(async () => {
        const request = { failure, body: { id: text.id(), ...body } };
        const { bio } = await askBio<GeneratedBio | RefinedBio>(`${BIOS}/${writer}`, request);
        await text.adopt(bio);
        showInList(text.readStored());
      });
      return true;
    } catch (error) {
      state.setState({ error: errorMessage(error) });
      return false;
    } finally {
      state.setState({ writer: null });
    }
  }

  return {
    text,
    state,
    generate,
    refine: (instruction: string) => rewrite('refine', { instruction }, 'Refine failed'),
  };
}

function findChangedSources({ sources }: BioRecord, stored: BioRecord): BioChanges['sources'] {
  return findChangedFields(sources, stored.sources, Object.keys(sources) as BioSource[]);
}
