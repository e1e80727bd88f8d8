import type { CSSProperties, ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { IKIGAI_CIRCLES, type IkigaiCircle, type IkigaiRegion } from '#shared/profile/ikigai.js';
import { IKIGAI_REGIONS } from './ikigai-regions.js';

const SIZE = 600;
const MIDDLE = SIZE / 2;
const RADIUS = 148;

/** Then the circles come to rest: without a graphics card, each moment of it is a lot of work. */
const BREATHS = 2;
/** Each circle breathes at its own pace, so that they never move as one. */
const CIRCLES: Record<IkigaiCircle, { x: number; y: number; seconds: number }> = {
  love: { x: 300, y: 214, seconds: 9 },
  strengths: { x: 214, y: 300, seconds: 12 },
  world: { x: 386, y: 300, seconds: 14 },
  paid: { x: 300, y: 386, seconds: 11 },
};

/** Far enough within the circles for their words not to cross a line where the drawing is small. */
const LABELS: Record<IkigaiRegion, [x: number, y: number]> = {
  love: [300, 108],
  strengths: [116, 300],
  world: [484, 300],
  paid: [300, 488],
  passion: [204, 204],
  mission: [396, 204],
  profession: [204, 396],
  vocation: [396, 396],
};

type IkigaiCirclesProps = {
  label: string;
  /** The circles that stand out. */
  lit: readonly IkigaiCircle[];
  /** Before anything is drawn, it is only a sketch. */
  isSketch?: boolean;
  hasStar?: boolean;
  onSelect?: (circle: IkigaiCircle) => void;
  /** What lies over them, at `placeOf` a region or in the middle. */
  children: ReactNode;
};

/** The four circles that meet in the middle. */
export function IkigaiCircles({ label, lit, isSketch, hasStar, onSelect, children }: IkigaiCirclesProps) {
  return (
    <div className="@container relative mx-auto aspect-square w-full max-w-[600px]">
      <svg role="img" aria-label={label} viewBox={`0 0 ${SIZE} ${SIZE}`} className="size-full">
        <defs>
          {IKIGAI_CIRCLES.map((circle) => (
            <radialGradient key={circle} id={`ikigai-${circle}`}>
              <stop offset="30%" stopColor={IKIGAI_REGIONS[circle].color} stopOpacity={0.32} />
              <stop offset="100%" stopColor={IKIGAI_REGIONS[circle].color} stopOpacity={0.1} />
            </radialGradient>
          ))}
          <radialGradient id="ikigai-glow">
            <stop offset="0%" stopColor={IKIGAI_REGIONS.center.color} stopOpacity={0.5} />
            <stop offset="100%" stopColor={IKIGAI_REGIONS.center.color} stopOpacity={0} />
          </radialGradient>
        </defs>
        <g className={isSketch ? 'opacity-60' : undefined}>
          {IKIGAI_CIRCLES.map((circle) => (
            // biome-ignore lint/a11y/noStaticElementInteractions: the label in the circle is its button for the keyboard
            <circle
              key={circle}
              cx={CIRCLES[circle].x}
              cy={CIRCLES[circle].y}
              r={RADIUS}
              fill={`url(#ikigai-${circle})`}
              stroke={IKIGAI_REGIONS[circle].color}
              strokeOpacity={isSketch || lit.includes(circle) ? 0.9 : 0.3}
              strokeWidth={lit.includes(circle) ? 2 : 1}
              strokeDasharray={isSketch ? '5 6' : undefined}
              onClick={onSelect && (() => onSelect(circle))}
              className={classNames(
                'mix-blend-screen [transform-box:fill-box] [transform-origin:center] motion-safe:animate-breathe',
                onSelect && 'cursor-pointer',
              )}
              style={{ animationDuration: `${CIRCLES[circle].seconds}s`, animationIterationCount: BREATHS }}
            />
          ))}
        </g>
        <circle
          cx={MIDDLE}
          cy={MIDDLE}
          r={54}
          fill="url(#ikigai-glow)"
          className={classNames(
            'pointer-events-none',
            hasStar && 'opacity-95 motion-safe:animate-[pulse_4s_ease-in-out_6]',
          )}
        />
      </svg>
      {children}
    </div>
  );
}

/** Puts the middle of an element into that of a region, or of the whole. */
export function placeOf(region: IkigaiRegion | 'center'): CSSProperties {
  const [x, y] = region === 'center' ? [MIDDLE, MIDDLE] : LABELS[region];
  return { left: `${(x / SIZE) * 100}%`, top: `${(y / SIZE) * 100}%`, translate: '-50% -50%' };
}
