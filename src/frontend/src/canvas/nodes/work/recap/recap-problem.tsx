/**
 * Shows a problem as an alert, or nothing if there is none.
 */
export function RecapProblem({ problem }: { problem: string | null }) {
  return (
    problem && (
      <p role="alert" className="mb-2 break-words text-bad">
        Error: {problem}
      </p>
    )
  );
}
