/*
 * Holds the list of bios, the open one and the operations that open, create and delete them. Each
 * document shown is kept in a map by its id, so that going back to one that is still being written
 * finds the same state. Opening and creating wait for the server, and both note the latest wish
 * before they do, so that an answer only takes the screen if nothing else was asked for meanwhile.
 */
import { useRef, useState } from 'react';
import { openDocument } from '#lib/documents/open-document.js';
import { createTextDocument, type TextDocument } from '#lib/documents/text-document.js';
import { useFollowing } from '#lib/documents/use-following.js';
import { REASON_ALONE } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { tellDeleted } from '#lib/window/offer-undo.js';
import type { BioList, BioRecord } from '#shared/profile/bios.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { BIO_KIND, type BioDocument, createBioDocument } from './bio-document.js';
import { nameBio } from './bio-options.js';
import { askBio, BIO_LIST, BIOS, dropFromList, showInList } from './bio-requests.js';
import { useAssistantBioEdits } from './use-assistant-bio-edits.js';

export type Bios = ReturnType<typeof useBios>;

/** Stands for a bio that has no id yet. */
const NEW_BIO = '';

/** All bios, and the one that is open. */
export function useBios() {
  const list = useAnswer<BioList>(BIO_LIST);
  /** Those that a model is just writing anew keep it while another one is open. */
  const [documents] = useState(() => new Map<string, BioDocument>());
  const [open, setOpen] = useState<BioDocument | null>(null);
  const [openingId, setOpeningId] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const creation = useAttempts(setError);
  /** What the user asked for last. An earlier answer that comes late must not take its place. */
  const latestWish = useRef(NEW_BIO);
  useAssistantBioEdits(open);
  useFollowing(open?.text ?? null);

  function show(text: TextDocument<BioRecord>): void {
    const known = documents.get(text.id());
    // The wrapper with its writer state is kept only while it belongs to this very text object;
    // for another one, a new wrapper takes its place in the map.
    const document = known?.text === text ? known : createBioDocument(text);
    documents.set(text.id(), document);
    setOpen(document);
  }

  async function openBio(id: string): Promise<void> {
    // Set before the early return below: with A open, a click on B and then on A makes the late
    // answer for B go unused.
    latestWish.current = id;
    setError(null);
    // An overtaken request leaves openingId alone when it ends, so it is cleared here.
    setOpeningId(null);
    if (id === open?.text.id()) return;
    const known = documents.get(id);
    // A bio that is being written is shown from the map, without asking the server.
    if (known?.state.getState().writer) return setOpen(known);
    setOpeningId(id);
    try {
      const text = await openDocument(BIO_KIND, id);
      if (latestWish.current === id) show(text);
    } catch (error) {
      if (latestWish.current !== id) return;
      setOpen(null);
      setError(errorMessage(error));
    } finally {
      if (latestWish.current === id) setOpeningId(null);
    }
  }

  /** Those who only looked left an empty one behind, which then is the new one. */
  function findUnwritten(): string | undefined {
    return list.data?.bios.find((listed) => {
      const document = documents.get(listed.id);
      // The opened document counts before the listed entry, which may lag behind what was typed.
      const bio = document?.text.read() ?? listed;
      const isEmpty = !(bio.title + bio.directive + bio.draft).trim() && bio.refinementHistory.length === 0;
      return isEmpty && !document?.state.getState().writer;
    })?.id;
  }

  const createBio = () =>
    creation.attempt(REASON_ALONE, async () => {
      const unwritten = findUnwritten();
      if (unwritten) return openBio(unwritten);
      latestWish.current = NEW_BIO;
      setOpeningId(null);
      const body = { preset: 'about-page', perspective: 'first-person' };
      const bio = await askBio<BioRecord>(BIOS, { failure: 'Could not create bio', body });
      showInList(bio);
      // The new bio is in the list either way, but opens only if the user has not picked another
      // one during the request.
      if (latestWish.current === NEW_BIO) show(createTextDocument(BIO_KIND, bio));
    });

  async function remove(bio: BioRecord): Promise<void> {
    const { id } = bio;
    const title = nameBio(bio);
    let deleted: BioRecord | undefined;
    const isDone = await confirm({
      title: 'Delete this bio?',
      message: `“${title}” goes with its revision history.`,
      confirmLabel: 'Delete',
      isDestructive: true,
      async work() {
        // The order matters: pending text is saved first, then the stored record is read as the
        // copy for undo, and only then is it deleted.
        await documents.get(id)?.text.save();
        deleted = await BIO_KIND.load(id);
        await askBio(`${BIOS}/${id}`, { failure: 'Could not delete bio', method: 'DELETE' });
      },
    });
    if (!isDone) return;
    documents.get(id)?.text.drop();
    documents.delete(id);
    dropFromList(id);
    // Looks at what is open now, since the user may have switched while the dialog was waiting.
    setOpen((document) => (document?.text.id() === id ? null : document));
    tellDeleted(title, async () => {
      // Undo puts the copy back under its old id.
      const request = { failure: 'Could not save', method: 'PUT' as const, body: deleted };
      showInList(await askBio<BioRecord>(`${BIOS}/${id}`, request));
    });
  }

  return {
    list,
    open,
    openingId,
    openBio,
    close: () => setOpen(null),
    createBio,
    isCreating: creation.isRunning(),
    remove,
    error,
  };
}
