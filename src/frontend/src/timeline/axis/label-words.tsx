import { classNames } from '#lib/ui/class-names.js';
import { domIdOf, isSame, type TimelineMarker, type TimelineSelection } from './markers.js';
import type { PlacedLabel } from './place-labels.js';

type LabelsProps = { labels: readonly PlacedLabel[]; hovered: TimelineMarker | null };

type LabelWordsProps = LabelsProps & {
  onPoint: (marker: TimelineSelection | null) => void;
  onSelect: (selection: TimelineSelection) => void;
  onApproach: (start: number, end: number) => void;
};

// Words run in the direction of their own script, but begin or end at `x` as all do.
const ISOLATE = '\u2068';
const ISOLATE_END = '\u2069';

/** Lead from a dot to its words, where they stand above or below it. */
export function LabelPoles({ labels, hovered }: LabelsProps) {
  return labels.map(
    ({ marker, pole }) =>
      pole && (
        <line
          key={domIdOf(marker)}
          x1={pole.x}
          x2={pole.x}
          y1={pole.top}
          y2={pole.bottom}
          stroke={marker.color}
          strokeOpacity={isSame(marker, hovered) ? 0.9 : 0.35}
          className="pointer-events-none"
        />
      ),
  );
}

/** What the events are called. A crowd of them is one label, which leads closer. */
export function LabelWords({ labels, hovered, onPoint, onSelect, onApproach }: LabelWordsProps) {
  return labels.map(({ marker, text, x, y, isLeft, crowd }) => (
    <g
      key={domIdOf(marker)}
      aria-hidden
      className="cursor-pointer"
      onPointerMove={() => onPoint(crowd ? null : marker)}
      onPointerLeave={() => onPoint(null)}
      onClick={() =>
        crowd
          ? onApproach(crowd[0]!.time, crowd.at(-1)!.time + 1)
          : onSelect({ kind: marker.kind, id: marker.id })
      }
    >
      <text
        x={x}
        y={y}
        textAnchor={isLeft ? 'end' : undefined}
        // What passes behind the words leaves them readable.
        paintOrder="stroke"
        strokeWidth={6}
        className={classNames(
          'stroke-ground text-sm',
          crowd ? 'fill-info' : isSame(marker, hovered) ? 'fill-ink' : 'fill-ink-soft',
        )}
      >
        {`${ISOLATE}${text}${ISOLATE_END}`}
      </text>
    </g>
  ));
}
