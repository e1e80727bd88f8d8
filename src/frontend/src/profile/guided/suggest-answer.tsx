/*
 * Asks the server to suggest an answer and hands the result to the guided profile. The button and
 * the invisible listener use the same errand name for a question: the button starts the errand and
 * shows how it stands, and the listener takes the result. The questionnaire renders a listener for
 * each question, so a suggestion can still be taken over when its step is no longer on screen.
 */
import { Sparkles } from 'lucide-react';
import { useEffect } from 'react';
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { GuidedQuestion, GuidedSuggestion, SuggestionRequest } from '#shared/profile/guided-profile.js';
import { cleanRows, toAnswerText } from './guided-answers.js';
import type { GuidedProfile } from './use-guided-profile.js';

const ERROR_SHOWN_MS = 4000;

type SuggestAnswerProps = { question: GuidedQuestion; questions: GuidedQuestion[]; profile: GuidedProfile };

/** Lets a model answer the question from the user's memories, for the user to correct. */
export function SuggestAnswer({ question, questions, profile }: SuggestAnswerProps) {
  const suggestion = useSuggestion(question, profile);
  const isThinking = suggestion.isRunning;
  const error = profile.suggestionFailures[question.id];
  // biome-ignore lint/correctness/useExhaustiveDependencies: a failure has its time from when it is shown
  useEffect(() => {
    // Clearing the failure sets it to null, which runs the effect once more and ends it here.
    if (!error) return;
    const timer = setTimeout(() => profile.tellSuggestionFailure(question.id, null), ERROR_SHOWN_MS);
    // Leaving the question stops the timer, so a failure not yet cleared is shown again for its
    // full time on return.
    return () => clearTimeout(timer);
  }, [error]);

  // The answers to all the questions go along as text, with changes that are not saved yet.
  const suggest = () => {
    const { id, prompt, inputType, listMax, maxLength, hint } = question;
    // Has to come before the start: it notes what the user has written so far, and takeSuggestion
    // compares with that when the result arrives.
    profile.awaitSuggestion(id);
    void suggestion.start({
      questionId: id,
      prompt,
      inputType,
      listMax,
      maxLength,
      hint,
      currentAnswers: Object.fromEntries(
        questions.map((other) => [other.id, toAnswerText(profile.answerOf(other.id))]),
      ),
    } satisfies SuggestionRequest);
  };

  return (
    <div className="flex min-h-8 items-center gap-3">
      <Button title="Suggest content from your memories" disabled={isThinking} onClick={suggest}>
        <Sparkles className={isThinking ? 'animate-pulse' : undefined} />
        {isThinking ? 'Thinking...' : 'AI Suggest'}
      </Button>
      <StopButton errand={suggestion} size="normal" />
      {error && (
        <p role="alert" className="min-w-0 break-words text-bad text-sm">
          {error}
        </p>
      )}
    </div>
  );
}

type SuggestedAnswerProps = { question: GuidedQuestion; profile: GuidedProfile };

/** Shows nothing, and takes over what is suggested while the user is at another question. */
export function SuggestedAnswer({ question, profile }: SuggestedAnswerProps) {
  // Only this use passes an onDone, so the result is not taken a second time by the button's use
  // of the same errand.
  useSuggestion(question, profile, ({ suggestion }) =>
    profile.takeSuggestion(question.id, Array.isArray(suggestion) ? cleanRows(suggestion) : suggestion),
  );
  return null;
}

function useSuggestion(
  { id }: GuidedQuestion,
  { tellSuggestionFailure }: GuidedProfile,
  onDone?: (suggested: GuidedSuggestion) => void,
) {
  return useErrand<GuidedSuggestion>(`suggestion/${id}`, {
    path: '/api/profile/guided/suggest',
    failure: { otherwise: 'Suggestion failed', elsewhere: 'No answer for your profile was suggested' },
    // Kept in the profile by question and not in the step, so it can be shown once the user comes
    // back to the question.
    tell: (failure) => tellSuggestionFailure(id, failure),
    onDone,
  });
}
