import { useState } from 'react';
import { randomBase36 } from '../../../../shared/writing-piece.js';
import type {
  FileSample,
  PageSample,
  ToneAnalysisAnswer,
  ToneAnalysisRequest,
} from '../../../../shared/writing-sources.js';
import { useIsBegun } from '../../lib/forms/begun-forms.js';
import { useForm } from '../../lib/forms/use-form.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { attachProfile } from '../attach-profile.js';
import { forEachFile, uploadFile } from '../sources/upload-file.js';
import { useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';

export const TONE_PROFILES = '/api/content/tone-profiles';

/** In characters: shorter texts show nothing of a voice. */
export const SHORTEST_SAMPLE = 100;

/** Something that the user has written, or somebody else in the voice that is wanted. */
export type ToneSample = {
  id: string;
  source: 'paste' | 'url' | 'file';
  label: string;
  content: string;
  sourceUrl?: string;
};

/** The form in which a sample is pasted belongs to that of the profile. */
export const PASTED_SAMPLE = 'tone-profile/text';

export type SamplePanel = 'paste' | 'url' | null;

/** A new tone profile for the open piece, and the samples that it is made from. */
export function useToneEditor(onDone: () => void) {
  const writing = useWriting();
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts<'fetch' | 'analyze'>(setError);
  const form = useForm<{ label: string; samples: ToneSample[] }>({
    name: 'tone-profile',
    stored: { label: '', samples: [] },
  });
  const { label, samples } = form.values;
  const [panel, setPanel] = useState<SamplePanel>(null);
  const isPasting = useIsBegun(PASTED_SAMPLE);
  if (isPasting && !panel) setPanel('paste');

  function addSample(sample: Omit<ToneSample, 'id'>): void {
    const id = `sample_${Date.now()}_${randomBase36(4)}`;
    form.change((now) => ({ samples: [...now.samples, { id, ...sample }] }));
    setPanel(null);
  }

  function addPage(address: string): Promise<boolean> {
    const work = async () => {
      const path = `${TONE_PROFILES}/parse-url`;
      const page = await askWriting<PageSample>(path, { failure: 'Fetch failed', body: { url: address } });
      const { title, content, sourceUrl } = page;
      addSample({ source: 'url', label: title || address, content, sourceUrl });
    };
    return attempt({ otherwise: 'URL fetch failed' }, work, 'fetch');
  }

  function addFiles(files: File[]): Promise<boolean> {
    const add = async (file: File) => {
      const path = `${TONE_PROFILES}/parse-document`;
      const { title, content } = await uploadFile<FileSample>(path, file, 'Parse failed');
      addSample({ source: 'file', label: title || file.name, content });
    };
    return attempt({ otherwise: 'File parse failed' }, () => forEachFile(files, add), 'fetch');
  }

  async function analyze(): Promise<void> {
    const piece = writing.readPiece();
    if (!piece || samples.length === 0) return;
    const { id, writingType } = piece;
    const work = async () => {
      const texts = samples.map(({ content }) => content);
      const { profile } = await askWriting<ToneAnalysisAnswer>(TONE_PROFILES, {
        failure: 'Analyze failed',
        body: { writingType, label, samples: texts } satisfies ToneAnalysisRequest,
      });
      await reloadAnswers(TONE_PROFILES);
      await attachProfile(writing, id, { toneProfileId: profile.id });
    };
    if (await attempt({ otherwise: 'Tone analysis failed' }, () => form.save(work), 'analyze')) onDone();
  }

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
    isFetching: isRunning('fetch'),
    isAnalyzing: isRunning('analyze'),
    /** Asks before anything that was gathered goes with the editor. */
    leave: (close: () => void) =>
      form.leave(close, {
        isAsked: label.trim() !== '' || samples.length > 0 || panel !== null,
        message: "Closing this Tone Profile editor will discard your label and any samples you've added.",
      }),
  };
}
