/*
 * Keeps the answers of the guided profile from loading to saving. The questions and the prefill
 * are loaded separately and joined into the stored answers, over which useForm lays the user's
 * changes; answerOf reads the values, and a save sends the changes that differ from what is
 * stored. A suggestion takes two calls, awaitSuggestion when it is asked for and takeSuggestion
 * when it arrives, which share the text noted in askedOver.
 */
import { useMemo, useRef, useState } from 'react';
import { isSame } from '#lib/forms/merge-values.js';
import { useForm } from '#lib/forms/use-form.js';
import { ApiError, getJson, sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { reloadProfile } from '#lib/settings/stored-profile.js';
import type {
  GuidedAnswer,
  GuidedAnswers,
  GuidedPrefill,
  GuidedQuestion,
  GuidedQuestions,
} from '#shared/profile/guided-profile.js';
import type { ProfileDocument } from '#shared/profile/profile.js';
import { showNotice, tellInNotice, tellSuggested } from '../show-notice.js';
import { cleanRows, type GuidedAnswerDraft, toAnswerText, toGuidedAnswer, toRows } from './guided-answers.js';

export type GuidedProfile = ReturnType<typeof useGuidedProfile>;

/** The questions with what the profile answers already, and what the user has changed of it. */
export function useGuidedProfile() {
  const list = useAnswer<GuidedQuestions>('/api/profile/questions');
  // Without it a list would begin empty, and its first new item would replace all that are stored.
  const prefill = useAnswer<GuidedPrefill>('/api/profile/guided/prefill');
  // Null until both loads have data, so no question is shown before its stored answer is known.
  const questions = (prefill.data && list.data?.questions) ?? null;
  const stored = useMemo(() => readAnswers(questions ?? [], prefill.data), [questions, prefill.data]);
  const form = useForm({ name: 'guided-profile', stored });
  const [suggestionFailures, setSuggestionFailures] = useState<Record<string, string | null>>({});
  const saving = useAttempts(tellInNotice);
  /** What the user had written when they asked for suggestions, by question. */
  const askedOver = useRef<Record<string, string>>({});
  // Reads the user's change alone, so a question that was not touched reads like an empty text,
  // even if the profile answers it.
  const readEdit = (id: string) => toAnswerText(form.changes[id] ?? '');

  /** Only these are sent: the profile may have changed elsewhere since it was shown here. */
  const changedAnswers = Object.entries(form.changes)
    .map(([id, answer]) => toGuidedAnswer(id, answer ?? ''))
    .filter((answer) => !isSame(answer, toGuidedAnswer(answer.id, stored[answer.id] ?? '')));
  // An answer that was changed and then put back does not count, since both sides are compared in
  // the form in which they would be sent.
  const hasChanges = changedAnswers.length > 0;

  const save = () =>
    saving.attempt({ otherwise: 'Failed to update profile' }, () =>
      form.save(async () => {
        // Each step waits for the one before it, and a failure ends them: the reload must see the
        // applied answers, and the notice must not appear unless both have worked.
        await applyAnswers(changedAnswers);
        await reloadProfile();
        showNotice('Profile saved');
      }),
    );

  return {
    questions,
    loadError: questions ? null : (list.error ?? prefill.error),
    load: () => Promise.all([list.reload(), prefill.reload()]),
    isPrefilled: Object.keys(prefill.data?.prefilled ?? {}).length > 0,
    // An id without an answer gives an empty text, for a list question too.
    answerOf: (id: string): GuidedAnswerDraft => form.values[id] ?? '',
    changeAnswer: (id: string, answer: GuidedAnswerDraft) => form.change({ [id]: answer }),
    awaitSuggestion(id: string): void {
      askedOver.current[id] = readEdit(id);
    },
    /** What the user has written since they asked for it stays. */
    takeSuggestion(id: string, answer: GuidedAnswerDraft): void {
      // If the user had "a" when asking and has "ab" now, the suggestion is dropped. Where no
      // asking was noted, it is taken only while the question has no edit.
      if (readEdit(id) !== (askedOver.current[id] ?? '')) return;
      // Read before the change, so that the notice can put it back.
      const replaced = form.values[id] ?? '';
      form.change({ [id]: answer });
      // Otherwise it is plain to see.
      if (toAnswerText(replaced)) tellSuggested(replaced, (value) => form.change({ [id]: value }));
    },
    suggestionFailures,
    // Builds on the latest state, so that failures of two questions arriving close together do not
    // overwrite each other. Null clears one.
    tellSuggestionFailure: (id: string, failure: string | null) =>
      setSuggestionFailures((known) => ({ ...known, [id]: failure })),
    // The form is told to ask only if something really differs from what is stored.
    leave: (close: () => void) =>
      form.leave(close, {
        isAsked: hasChanges,
        message: 'What you have answered since the last save would be lost.',
      }),
    isSaving: saving.isRunning(),
    save,
  };
}

/**
 * A list question takes its stored list if there is one, or else rows made from the prefilled
 * text. Any other question takes that text, or an empty one if the profile does not answer it.
 */
function readAnswers(
  questions: GuidedQuestion[],
  prefill: GuidedPrefill | null,
): Record<string, GuidedAnswerDraft> {
  const answers = questions.map(({ id, inputType }) => {
    const text = prefill?.prefilled[id] ?? '';
    return [id, inputType === 'list' ? cleanRows(prefill?.lists?.[id] ?? toRows(text)) : text] as const;
  });
  return Object.fromEntries(answers);
}

async function applyAnswers(answers: GuidedAnswer[]): Promise<void> {
  // The profile is fetched right before the apply and sent along as the baseline. On an ApiError
  // the baseline is null and the apply still goes ahead; any other error is thrown and ends the
  // save.
  const baseline = await getJson<ProfileDocument>('/api/export-profile').catch((error) => {
    if (error instanceof ApiError) return null;
    throw error;
  });
  await sendJson('POST', '/api/profile/guided/apply', { baseline, answers } satisfies GuidedAnswers).catch(
    failWith('Apply failed'),
  );
}
