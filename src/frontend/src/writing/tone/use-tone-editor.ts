/*
 * Keeps a tone profile in the making: its label, the gathered samples, the panel that is open and
 * the last error. Pasted texts, fetched pages and files all end in addSample, which stores them in
 * a named form. Analysis sends the bare texts as an errand that can outlast the editor; its answer
 * clears the form and attaches the new profile to the piece.
 */
import { useState } from 'react';
import { useIsBegun } from '#lib/forms/begun-forms.js';
import { useForm } from '#lib/forms/use-form.js';
import { toastFailure, useAttempts } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import { randomLetters } from '#shared/values/random-id.js';
import type {
  FileSample,
  PageSample,
  ToneAnalysisAnswer,
  ToneAnalysisRequest,
} from '#shared/writing/writing-sources.js';
import { attachProfile } from '../attach-profile.js';
import { forEachFile, uploadFile } from '../sources/upload-file.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { askWriting, nameStep } from '../state/writing-requests.js';

/**
 * Both the address for requests and the prefix by which cached lists of profiles are reloaded.
 */
export const TONE_PROFILES = '/api/content/tone-profiles';

/** In characters: shorter texts show nothing of a voice. */
export const SHORTEST_SAMPLE = 100;

/** Something that the user has written, or somebody else in the voice that is wanted. */
export type ToneSample = {
  /**
   * Made in the browser, for list keys and removal; it is not sent with the analysis.
   */
  id: string;
  source: 'paste' | 'url' | 'file';
  label: string;
  content: string;
  sourceUrl?: string;
};

/** The form in which a sample is pasted belongs to that of the profile. */
export const PASTED_SAMPLE = 'tone-profile/text';

type SamplePanel = 'paste' | 'url' | null;

/** A new tone profile for the open piece, and the samples that it is made from. */
export function useToneEditor(onDone: () => void) {
  const writing = useWriting();
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const form = useForm<{ label: string; samples: ToneSample[] }>({
    name: 'tone-profile',
    stored: { label: '', samples: [] },
  });
  const { label, samples } = form.values;
  const { id: pieceId, writingType } = usePiece();
  // Shared by both endings of the errand. The profile exists by now, so the gathered samples are
  // dropped before it is attached, even if attaching then fails.
  const take = ({ profile }: ToneAnalysisAnswer) => {
    form.forget();
    return attachProfile(writing, pieceId, { toneProfileId: profile.id });
  };
  const analysis = useErrand<ToneAnalysisAnswer>(nameStep('tone-profiles', pieceId), {
    path: TONE_PROFILES,
    failure: { otherwise: 'Analyze failed (HTTP {status})', elsewhere: 'The tone profile was not written' },
    tell: setError,
    changes: [TONE_PROFILES],
    // A failed attachment goes to the second handler, so onDone is not called and the editor stays
    // open.
    onDone: (answer) => void take(answer).then(onDone, toastUnattached),
    announce(answer) {
      void take(answer).catch(toastUnattached);
      showToast(`The tone profile “${answer.profile.label}” is ready`, 4000, 'success');
    },
  });
  const [panel, setPanel] = useState<SamplePanel>(null);
  const isPasting = useIsBegun(PASTED_SAMPLE);
  // Opens the paste form again if a text was begun in it earlier. Setting state while rendering is
  // allowed here because the check for an empty panel makes it stop after one further render.
  if (isPasting && !panel) setPanel('paste');

  function addSample(sample: Omit<ToneSample, 'id'>): void {
    const id = `sample_${Date.now()}_${randomLetters(4)}`;
    // Works from the current samples and not those of this render. Several files are added in one
    // go: with A present, B gives [A, B] and C then [A, B, C], where a stale list would lose B.
    form.change((now) => ({ samples: [...now.samples, { id, ...sample }] }));
    setPanel(null);
  }

  function addPage(address: string): Promise<boolean> {
    const work = async () => {
      const path = `${TONE_PROFILES}/parse-url`;
      const page = await askWriting<PageSample>(path, { failure: 'Fetch failed', body: { url: address } });
      const { title, content, sourceUrl } = page;
      // Reached only if the fetch succeeded, so after a failure the panel stays open. A page
      // without a title goes by its address.
      addSample({ source: 'url', label: title || address, content, sourceUrl });
    };
    return attempt({ otherwise: 'URL fetch failed' }, work);
  }

  function addFiles(files: File[]): Promise<boolean> {
    const add = async (file: File) => {
      const path = `${TONE_PROFILES}/parse-document`;
      const { title, content } = await uploadFile<FileSample>(path, file, 'Parse failed');
      addSample({ source: 'file', label: title || file.name, content });
    };
    // One attempt covers the whole batch, so isFetching spans all of its files.
    return attempt({ otherwise: 'File parse failed' }, () => forEachFile(files, add));
  }

  /** The piece stands in the name of the work: its profile is for it. */
  const analyze = () =>
    analysis.start({
      pieceId,
      writingType,
      label,
      samples: samples.map(({ content }) => content),
    } satisfies ToneAnalysisRequest & { pieceId: string });

  return {
    label,
    setLabel: (text: string) => form.change({ label: text }),
    samples,
    removeSample: (id: string) => form.change({ samples: samples.filter((sample) => sample.id !== id) }),
    panel,
    setPanel,
    addText: (name: string, content: string) =>
      addSample({ source: 'paste', label: name || 'Pasted text', content }),
    addPage,
    addFiles,
    analyze,
    error,
    isFetching: isRunning(),
    analysis,
    /** Asks before anything that was gathered goes with the editor. */
    leave(close: () => void) {
      // It goes on without the editor.
      if (analysis.isRunning) return close();
      // Asks for a label that is not blank, for any sample, or for an open panel even with nothing
      // typed in it. A label of spaces alone does not count.
      form.leave(close, {
        isAsked: label.trim() !== '' || samples.length > 0 || panel !== null,
        message: "Closing this Tone Profile editor will discard your label and any samples you've added.",
      });
    },
  };
}

/**
 * A toast does not need the editor, which may have been closed by the time the profile arrives.
 */
function toastUnattached(error: unknown): void {
  toastFailure(error, 'The new tone profile was not given to the piece');
}
