import type { CSSProperties } from 'react';
import {
  IKIGAI_CIRCLES,
  type IkigaiCircle,
  type IkigaiDocument,
  type IkigaiRegion,
} from '../../../shared/ikigai.js';
import { classNames } from '../lib/class-names.js';
import {
  CIRCLES_OF,
  countEntries,
  IKIGAI_REGIONS,
  listItems,
  REGION_KEYS,
  type RegionKey,
} from './ikigai-regions.js';

const SIZE = 600;
const MIDDLE = SIZE / 2;
const RADIUS = 148;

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
  strengths: [119, 300],
  world: [481, 300],
  paid: [300, 488],
  passion: [204, 204],
  mission: [396, 204],
  profession: [204, 396],
  vocation: [396, 396],
};

type IkigaiDiagramProps = {
  ikigai: IkigaiDocument;
  selected: RegionKey;
  onSelect: (region: RegionKey) => void;
};

/** Four circles, and in front of them a button for each region. */
export function IkigaiDiagram({ ikigai, selected, onSelect }: IkigaiDiagramProps) {
  const isLit = (circle: IkigaiCircle) => CIRCLES_OF[selected].includes(circle);
  return (
    <div className="relative mx-auto aspect-square w-full max-w-[600px]">
      <svg role="img" aria-label="Ikigai diagram" viewBox={`0 0 ${SIZE} ${SIZE}`} className="size-full">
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
        {IKIGAI_CIRCLES.map((circle) => (
          // biome-ignore lint/a11y/noStaticElementInteractions: the label in the circle is its button for the keyboard
          <circle
            key={circle}
            cx={CIRCLES[circle].x}
            cy={CIRCLES[circle].y}
            r={RADIUS}
            fill={`url(#ikigai-${circle})`}
            stroke={IKIGAI_REGIONS[circle].color}
            strokeOpacity={isLit(circle) ? 0.9 : 0.3}
            strokeWidth={isLit(circle) ? 2 : 1}
            onClick={() => onSelect(circle)}
            className="cursor-pointer mix-blend-screen [transform-box:fill-box] [transform-origin:center] motion-safe:animate-breathe"
            style={{ animationDuration: `${CIRCLES[circle].seconds}s` }}
          />
        ))}
        <circle
          cx={MIDDLE}
          cy={MIDDLE}
          r={54}
          fill="url(#ikigai-glow)"
          className={classNames(
            'pointer-events-none',
            ikigai.guidingStar && 'opacity-95 [animation-duration:4s] motion-safe:animate-pulse',
          )}
        />
      </svg>
      <button
        type="button"
        aria-pressed={selected === 'center'}
        onClick={() => onSelect('center')}
        style={placeAt(MIDDLE, MIDDLE)}
        className={classNames(
          'absolute flex size-[18%] -translate-x-1/2 -translate-y-1/2 flex-col items-center justify-center rounded-full font-serif text-xl italic leading-5',
          selected === 'center' ? 'text-ink' : 'text-ink-soft hover:text-ink',
        )}
      >
        ikigai
        {ikigai.guidingStar && (
          <span role="img" aria-label="guiding star" className="text-sm text-sun not-italic">
            ★
          </span>
        )}
      </button>
      {REGION_KEYS.map((region) => (
        <button
          key={region}
          type="button"
          aria-pressed={selected === region}
          onClick={() => onSelect(region)}
          style={{ ...placeAt(...LABELS[region]), '--tint': IKIGAI_REGIONS[region].color } as CSSProperties}
          className={classNames(
            'group absolute -translate-x-1/2 -translate-y-1/2 rounded-md py-1 text-center',
            region === 'love' || region === 'paid' ? 'w-[32%]' : 'w-[19%]',
          )}
        >
          <span className={classNames('block text-balance leading-4', lookOf(region, region === selected))}>
            {IKIGAI_REGIONS[region].title}
          </span>
          <span className="block text-ink-faint text-xs">
            {countEntries(listItems(ikigai, region).length)}
          </span>
        </button>
      ))}
    </div>
  );
}

function placeAt(x: number, y: number) {
  return { left: `${(x / SIZE) * 100}%`, top: `${(y / SIZE) * 100}%` };
}

function lookOf(region: IkigaiRegion, isSelected: boolean): string {
  if (isSelected) return 'font-semibold text-white text-xs @5xl:text-sm';
  // Lightened, or some of the hues could hardly be read on their circle.
  return region in CIRCLES
    ? 'font-medium text-[color-mix(in_oklab,var(--tint)_60%,white)] text-xs @5xl:text-sm group-hover:text-white'
    : 'text-ink-soft text-xs group-hover:text-white';
}
