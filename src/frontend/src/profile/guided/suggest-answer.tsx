import { Sparkles } from 'lucide-react';
import { useEffect, useState } from 'react';
import type {
  GuidedQuestion,
  GuidedSuggestion,
  SuggestionRequest,
} from '../../../../shared/guided-profile.js';
import { sendJson } from '../../lib/api.js';
import { Button } from '../../lib/ui/button.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { cleanRows, toAnswerText } from './guided-answers.js';
import type { GuidedProfile } from './use-guided-profile.js';

const ERROR_SHOWN_MS = 4000;

type SuggestAnswerProps = { question: GuidedQuestion; questions: GuidedQuestion[]; profile: GuidedProfile };

/** Lets a model answer the question from the user's memories, for the user to correct. */
export function SuggestAnswer({ question, questions, profile }: SuggestAnswerProps) {
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const isThinking = isRunning();
  useEffect(() => {
    if (!error) return;
    const timer = setTimeout(() => setError(null), ERROR_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [error]);

  const suggest = async () => {
    const { id, prompt, inputType, listMax, maxLength, hint } = question;
    const takeOver = profile.awaitSuggestion(id);
    await attempt({ otherwise: 'Suggestion failed' }, async () => {
      const { suggestion } = await sendJson<GuidedSuggestion>('POST', '/api/profile/guided/suggest', {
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
      takeOver(Array.isArray(suggestion) ? cleanRows(suggestion) : suggestion);
    });
  };

  return (
    <div className="flex min-h-8 items-center gap-3">
      <Button title="Suggest content from your memories" disabled={isThinking} onClick={() => void suggest()}>
        <Sparkles className={isThinking ? 'animate-pulse' : undefined} />
        {isThinking ? 'Thinking...' : 'AI Suggest'}
      </Button>
      {error && (
        <p role="alert" className="min-w-0 break-words text-bad text-sm">
          {error}
        </p>
      )}
    </div>
  );
}
