import { Sparkles } from 'lucide-react';
import { useEffect, useState } from 'react';
import type {
  GuidedQuestion,
  GuidedSuggestion,
  SuggestionRequest,
} from '../../../../shared/guided-profile.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { sendJson } from '../../lib/api.js';
import { Button } from '../../lib/ui/button.js';
import { cleanRows, toAnswerText } from './guided-answers.js';
import type { GuidedProfile } from './use-guided-profile.js';

const ERROR_SHOWN_MS = 4000;

type SuggestAnswerProps = { question: GuidedQuestion; questions: GuidedQuestion[]; profile: GuidedProfile };

/** Lets a model answer the question from the user's memories, for the user to correct. */
export function SuggestAnswer({ question, questions, profile }: SuggestAnswerProps) {
  const [isThinking, setIsThinking] = useState(false);
  const [error, setError] = useState<string | null>(null);
  useEffect(() => {
    if (!error) return;
    const timer = setTimeout(() => setError(null), ERROR_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [error]);

  const suggest = async () => {
    const { id, prompt, inputType, listMax, maxLength, hint } = question;
    const takeOver = profile.awaitSuggestion(id);
    setIsThinking(true);
    setError(null);
    try {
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
    } catch (error) {
      setError(errorMessage(error) || 'Suggestion failed');
    }
    setIsThinking(false);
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
