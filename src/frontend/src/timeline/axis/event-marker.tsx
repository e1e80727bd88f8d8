import { memo } from 'react';
import { classNames } from '../../lib/class-names.js';
import { TIMELINE_KEYSTONE_COLOR, type TimelineMarker, type TimelineSelection } from './markers.js';

type EventMarkerProps = {
  marker: TimelineMarker;
  domId: string;
  x: number;
  y: number;
  axisY: number;
  /** Where its date begins and ends; null where that is too little to be seen. */
  barStart: number | null;
  barEnd: number | null;
  hitRadius: number;
  isSelected: boolean;
  isHighlighted: boolean;
  onHover: (marker: TimelineMarker, isOver: boolean) => void;
  onSelect: (selection: TimelineSelection) => void;
};

const RADIUS = 6;
const HIGHLIGHTED_RADIUS = 9;

/** One event or keystone. Unchanged ones are not drawn again, as hundreds may be in sight. */
export const EventMarker = memo(function EventMarker(props: EventMarkerProps) {
  const { marker, domId, x, y, axisY, barStart, barEnd, hitRadius, isSelected, isHighlighted } = props;
  const isKeystone = marker.kind === 'keystone';
  const color = isHighlighted ? TIMELINE_KEYSTONE_COLOR : marker.color;
  const radius = isHighlighted ? HIGHLIGHTED_RADIUS : RADIUS;
  return (
    <g
      id={domId}
      role="option"
      aria-selected={isSelected}
      aria-label={`${marker.content}, ${marker.when}`}
      className="cursor-pointer"
      onPointerEnter={() => props.onHover(marker, true)}
      onPointerLeave={() => props.onHover(marker, false)}
      onClick={() => props.onSelect({ kind: marker.kind, id: marker.id })}
    >
      {y !== axisY && (
        <line
          x1={x}
          x2={x}
          y1={axisY}
          y2={y + (y > axisY ? -RADIUS : RADIUS)}
          stroke={marker.color}
          strokeOpacity={0.35}
        />
      )}
      {barStart !== null && barEnd !== null && (
        <rect
          x={barStart}
          y={y - 1.5}
          width={barEnd - barStart}
          height={isKeystone ? 2.5 : 3}
          rx={1.5}
          fill={marker.color}
          style={{ transformOrigin: `${x}px ${y}px` }}
          className={classNames(
            'pointer-events-none [transition:transform_520ms_cubic-bezier(0.22,1,0.36,1),opacity_320ms]',
            isHighlighted ? (isKeystone ? 'opacity-45' : 'opacity-35') : 'scale-x-0 opacity-0',
          )}
        />
      )}
      <circle cx={x} cy={y} r={radius + 5} fill={color} opacity={isHighlighted ? 0.3 : 0.14} />
      <circle
        cx={x}
        cy={y}
        fill={color}
        style={{ r: `${radius}px`, opacity: isHighlighted ? 1 : isKeystone ? 0.85 : 0.9 }}
        className="[transition:r_160ms,opacity_160ms]"
      />
      <circle cx={x} cy={y} r={hitRadius} fill="transparent" />
    </g>
  );
});
