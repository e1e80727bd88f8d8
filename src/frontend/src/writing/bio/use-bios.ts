import { useEffect, useRef, useState } from 'react';
import type { BioList, BioRecord } from '../../../../shared/bios.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { confirm } from '../../lib/confirm.js';
import { REASON_ALONE } from '../../lib/explain-failure.js';
import { beforePageEnds } from '../../lib/last-work.js';
import { useAnswer } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { type BioDocument, createBioDocument } from './bio-document.js';
import { askBio, BIO_LIST, BIOS, dropFromList, showInList } from './bio-requests.js';
import { useAssistantBioEdits } from './use-assistant-bio-edits.js';

export type Bios = ReturnType<typeof useBios>;

/** Stands for a bio that has no id yet. */
const NEW_BIO = '';

/** All bios, and the one that is open. */
export function useBios() {
  const list = useAnswer<BioList>(BIO_LIST);
  const [documents] = useState(() => new Map<string, BioDocument>());
  const [open, setOpen] = useState<BioDocument | null>(null);
  const [openingId, setOpeningId] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const creation = useAttempts(setError);
  /** What the user asked for last. An earlier answer that comes late must not take its place. */
  const latestWish = useRef(NEW_BIO);
  useAssistantBioEdits(open);

  useEffect(() => {
    const saveAll = () => Promise.all([...documents.values()].map((document) => document.save()));
    const stopWatching = beforePageEnds(saveAll);
    return () => {
      stopWatching();
      void saveAll();
    };
  }, [documents]);

  function show(bio: BioRecord): void {
    const document = createBioDocument(bio);
    documents.set(bio.id, document);
    setOpen(document);
  }

  async function openBio(id: string): Promise<void> {
    latestWish.current = id;
    setError(null);
    setOpeningId(null);
    if (id === open?.id) return;
    const known = documents.get(id);
    // What the server has is older than this.
    if (known && (known.isUnsaved() || known.state.getState().writer)) return setOpen(known);
    setOpeningId(id);
    try {
      const path = `${BIOS}/${id}`;
      const bio = await askBio<BioRecord>(path, { failure: 'Could not open bio', method: 'GET' });
      if (latestWish.current === id) show(bio);
    } catch (error) {
      if (latestWish.current !== id) return;
      setOpen(null);
      setError(errorMessage(error));
    } finally {
      if (latestWish.current === id) setOpeningId(null);
    }
  }

  const createBio = () =>
    creation.attempt(REASON_ALONE, async () => {
      latestWish.current = NEW_BIO;
      setOpeningId(null);
      const body = { preset: 'about-page', perspective: 'first-person' };
      const bio = await askBio<BioRecord>(BIOS, { failure: 'Could not create bio', body });
      showInList(bio);
      if (latestWish.current === NEW_BIO) show(bio);
    });

  async function remove(id: string): Promise<void> {
    const isDone = await confirm({
      title: 'Delete this bio?',
      message: 'Delete this bio? This cannot be undone.',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: () => askBio(`${BIOS}/${id}`, { failure: 'Could not delete bio', method: 'DELETE' }),
    });
    if (!isDone) return;
    documents.delete(id);
    dropFromList(id);
    setOpen((document) => (document?.id === id ? null : document));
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
