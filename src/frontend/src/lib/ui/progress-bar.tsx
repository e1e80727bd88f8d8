/** Without a percentage it moves, for work whose end is not in sight. */
export function ProgressBar({ label, percent }: { label: string; percent?: number }) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
      className="h-1.5 w-full overflow-hidden rounded-full bg-line"
    >
      {percent === undefined ? (
        <div className="h-full w-1/3 animate-wander rounded-full bg-sun" />
      ) : (
        <div className="h-full rounded-full bg-sun transition-all" style={{ width: `${percent}%` }} />
      )}
    </div>
  );
}
