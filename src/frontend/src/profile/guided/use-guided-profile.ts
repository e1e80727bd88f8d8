import { useEffect, useRef, useState } from 'react';
import type {
  GuidedAnswers,
  GuidedPrefill,
  GuidedQuestion,
  GuidedQuestions,
} from '../../../../shared/guided-profile.js';
import type { ProfileDocument } from '../../../../shared/profile.js';
import { ApiError, getJson, sendJson } from '../../lib/api.js';
import { explainFailure, failWith, REASON_ALONE } from '../../lib/explain-failure.js';
import { reloadProfile } from '../../lib/stored-profile.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { showNotice, tellInNotice } from '../show-notice.js';
import { withoutSaved } from '../unsaved-changes.js';
import { type GuidedAnswerDraft, toAnswerText } from './guided-answers.js';

export type GuidedProfile = ReturnType<typeof useGuidedProfile>;

/** The questions with what the profile answers already, and what the user has changed of it. */
export function useGuidedProfile() {
  const [questions, setQuestions] = useState<GuidedQuestion[] | null>(null);
  const [loadError, setLoadError] = useState<string | null>(null);
  const [stored, setStored] = useState<Record<string, string>>({});
  const [isPrefilled, setIsPrefilled] = useState(false);
  const [changes, setChanges] = useState<Record<string, GuidedAnswerDraft>>({});
  const [suggestionFailures, setSuggestionFailures] = useState<Record<string, string | null>>({});
  const saving = useAttempts(tellInNotice);
  /** What the user had written when they asked for suggestions, by question. */
  const askedOver = useRef<Record<string, string>>({});

  async function load(): Promise<void> {
    setLoadError(null);
    try {
      const { questions, prefilled } = await loadQuestions();
      setStored(prefilled);
      setIsPrefilled(Object.keys(prefilled).length > 0);
      setQuestions(questions);
    } catch (error) {
      setLoadError(explainFailure(error, REASON_ALONE));
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: loaded once; answers would be lost with a second time
  useEffect(() => void load(), []);

  const answerOf = (id: string): GuidedAnswerDraft => changes[id] ?? stored[id] ?? '';
  const changeAnswer = (id: string, answer: GuidedAnswerDraft) =>
    setChanges((known) => ({ ...known, [id]: answer }));

  const awaitSuggestion = (id: string) => {
    askedOver.current[id] = toAnswerText(changes[id] ?? '');
  };
  /** What the user has written since they asked for it stays. */
  const takeSuggestion = (id: string, answer: GuidedAnswerDraft) =>
    setChanges((known) =>
      toAnswerText(known[id] ?? '') === (askedOver.current[id] ?? '') ? { ...known, [id]: answer } : known,
    );

  /** Only these are sent: the profile may have changed elsewhere since it was shown here. */
  const changedTexts = Object.fromEntries(
    Object.entries(changes)
      .map(([id, answer]) => [id, toAnswerText(answer)] as const)
      .filter(([id, text]) => text !== (stored[id] ?? '')),
  );

  const save = () =>
    saving.attempt({ otherwise: 'Failed to update profile' }, async () => {
      await applyAnswers(changedTexts);
      setStored((known) => ({ ...known, ...changedTexts }));
      setChanges((known) => withoutSaved(known, changes));
      showNotice('Profile saved');
      void reloadProfile();
    });

  return {
    questions,
    loadError,
    load,
    isPrefilled,
    answerOf,
    changeAnswer,
    awaitSuggestion,
    takeSuggestion,
    suggestionFailures,
    tellSuggestionFailure: (id: string, failure: string | null) =>
      setSuggestionFailures((known) => ({ ...known, [id]: failure })),
    hasChanges: Object.keys(changedTexts).length > 0,
    isSaving: saving.isRunning(),
    save,
  };
}

async function loadQuestions() {
  const [{ questions }, { prefilled }] = await Promise.all([
    getJson<GuidedQuestions>('/api/profile/questions'),
    // Without it a list would begin empty, and its first new item would replace all that are stored.
    getJson<GuidedPrefill>('/api/profile/guided/prefill'),
  ]);
  return { questions, prefilled };
}

async function applyAnswers(texts: Record<string, string>): Promise<void> {
  const baseline = await getJson<ProfileDocument>('/api/export-profile').catch((error) => {
    if (error instanceof ApiError) return null;
    throw error;
  });
  const answers = Object.entries(texts).map(([id, text]) => ({ id, text }));
  await sendJson('POST', '/api/profile/guided/apply', { baseline, answers } satisfies GuidedAnswers).catch(
    failWith('Apply failed'),
  );
}
