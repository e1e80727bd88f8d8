/** How many advertisers want the phrase, from 0 to 1. */
export function CompetitionBar({ competition }: { competition: number }) {
  // Keeps the width and the spoken label within 0 and 100: a competition of 1.2 gives 100.
  const percent = Math.min(100, Math.max(0, competition * 100));
  // Both bounds are exclusive, so 0.7 still gets the middle colour and 0.4 the last.
  const colour = competition > 0.7 ? '#ef4444' : competition > 0.4 ? '#f59e0b' : '#10b981';
  return (
    <div
      role="img"
      aria-label={`Competition ${Math.round(percent)}%`}
      className="h-1.5 w-16 overflow-hidden rounded-full bg-line"
    >
      <div className="h-full" style={{ width: `${percent}%`, backgroundColor: colour }} />
    </div>
  );
}
