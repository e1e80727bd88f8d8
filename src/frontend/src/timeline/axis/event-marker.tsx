import { memo, type PointerEvent } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { TIMELINE_KEYSTONE_COLOR, type TimelineMarker } from './markers.js';

type EventMarkerProps = {
  marker: TimelineMarker;
  domId: string;
  /** How far the axis lies below the dot, in pixels; below 0 where it lies above. */
  stem: number;
  /** A line as long as the time that the date covers; null where that is too little to be seen. */
  bar: string | null;
  hitRadius: number;
  isSelected: boolean;
  isHighlighted: boolean;
  /** Dots may lie close together: the drawing knows which one is meant. */
  onHover: (event: PointerEvent | null) => void;
  onSelect: (event: { clientX: number; clientY: number }) => void;
};

const RADIUS = 6;
const HIGHLIGHTED_RADIUS = 9;

/**
 * One event or keystone, drawn around its dot: there may be thousands, and moving the timeline then changes nothing in
 * them.
 */
export const EventMarker = memo(function EventMarker(props: EventMarkerProps) {
  const { marker, domId, stem, bar, hitRadius, isSelected, isHighlighted, onHover, onSelect } = props;
  const isKeystone = marker.kind === 'keystone';
  const color = isHighlighted ? TIMELINE_KEYSTONE_COLOR : marker.color;
  const [barStart = 0, barEnd = 0] = bar?.split(' ').map(Number) ?? [];
  return (
    <g
      id={domId}
      role="option"
      aria-selected={isSelected}
      aria-label={`${marker.content}, ${marker.when}`}
      className="cursor-pointer"
      onPointerMove={onHover}
      onPointerLeave={() => onHover(null)}
      onClick={onSelect}
    >
      {stem !== 0 && (
        <line y1={Math.sign(stem) * RADIUS} y2={stem} stroke={marker.color} strokeOpacity={0.35} />
      )}
      {bar && (
        <rect
          x={barStart}
          y={-1.5}
          width={barEnd - barStart}
          height={isKeystone ? 2.5 : 3}
          rx={1.5}
          fill={marker.color}
          className={classNames(
            'pointer-events-none origin-[0_0] [transition:scale_520ms_cubic-bezier(0.22,1,0.36,1),opacity_320ms]',
            isHighlighted ? (isKeystone ? 'opacity-45' : 'opacity-35') : 'scale-x-0 opacity-0',
          )}
        />
      )}
      <circle
        fill={color}
        // The part that is not under the dot is its glow.
        stroke={color}
        strokeWidth={10}
        strokeOpacity={isHighlighted ? 0.3 : 0.14}
        paintOrder="stroke"
        style={{
          r: `${isHighlighted ? HIGHLIGHTED_RADIUS : RADIUS}px`,
          opacity: isHighlighted ? 1 : isKeystone ? 0.85 : 0.9,
        }}
        className="[transition:r_160ms,opacity_160ms]"
      />
      <circle r={hitRadius} fill="none" pointerEvents="all" />
    </g>
  );
});
