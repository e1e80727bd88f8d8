/**
 * Shows the question in the same form above both answer and review.
 */
export function InterviewQuestion({ question }: { question: string }) {
  return (
    <div>
      <p className="mb-1 text-ink-faint text-sm">Question</p>
      <p className="text-lg">{question}</p>
    </div>
  );
}
