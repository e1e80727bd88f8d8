import { DEFAULT_CONTEXT_THRESHOLD } from '../../../history/memo/model-thresholds.js';
import { formatTokenCount } from './format-token-count.js';

const RAYS = Array.from({ length: 8 }, (_, index) => rayPath(((index * 45 - 90) * Math.PI) / 180));

type ContextPressureGaugeProps = {
  tokens: number;
  threshold?: number;
  showCount?: boolean;
  mode?: 'baseline' | 'estimate';
};

/** A sun that loses its rays and darkens as the context fills. */
export function ContextPressureGauge({
  tokens,
  threshold = DEFAULT_CONTEXT_THRESHOLD,
  showCount = true,
  mode = 'estimate',
}: ContextPressureGaugeProps) {
  const ratio = Math.min(tokens / threshold, 1.2);
  const hue = Math.max(0, 45 - 45 * ratio);
  const colour = `hsl(${hue}, 90%, ${Math.max(22, 55 - 33 * ratio)}%)`;
  const litRays = 8 * (1 - ratio);
  const description = describe(tokens, threshold, mode);
  return (
    <span title={description} className="inline-flex items-center gap-1">
      <svg role="img" aria-label={description} width="18" height="18" viewBox="0 0 20 20">
        {RAYS.map((path, index) => (
          <path
            key={path}
            d={path}
            fill={colour}
            opacity={Math.min(Math.max(litRays - index, 0), 1)}
            className="transition-all duration-300"
          />
        ))}
        {/* The rim keeps the darkened sun visible on the dark node. */}
        <circle
          cx="10"
          cy="10"
          r="3.5"
          fill={colour}
          stroke={legible(hue)}
          strokeWidth={ratio > 0.5 ? 0.8 : 0}
          className="transition-all duration-300"
        />
      </svg>
      {showCount && mode === 'baseline' && (
        <span style={{ color: legible(hue) }}>~{formatTokenCount(tokens)}</span>
      )}
    </span>
  );
}

/** The sun's own colour is too dark to read by the time it matters most. */
function legible(hue: number): string {
  return `hsl(${hue}, 90%, 70%)`;
}

function describe(tokens: number, threshold: number, mode: 'baseline' | 'estimate'): string {
  const percent = Math.min(100, Math.round((tokens / threshold) * 100));
  const share = `~${formatTokenCount(tokens)} of ${formatTokenCount(threshold)} tokens (${percent}% of threshold).`;
  if (mode === 'baseline') return `Real-token baseline: ${share}`;
  return `Estimated context pressure: ${share} Estimates can drift on heavy / imported chains — a real-token count will anchor here once a live turn lands a usage payload.`;
}

function rayPath(angle: number): string {
  const cosine = Math.cos(angle);
  const sine = Math.sin(angle);
  const corner = (side: number) => [10 + 5 * cosine - side * sine, 10 + 5 * sine + side * cosine];
  const tip = [10 + 9 * cosine, 10 + 9 * sine];
  const points = [corner(1.1), tip, corner(-1.1)].map((point) =>
    point.map((value) => value.toFixed(3)).join(' '),
  );
  return `M${points.join('L')}Z`;
}
