import { classNames } from '#lib/ui/class-names.js';
import type { Box } from './place-labels.js';
import './moment-line.css';

type Column = Pick<Box, 'left' | 'right'> & { words: Box };

type MomentLineProps = {
  label: string;
  x: number;
  axisY: number;
  /** Those on the axis, which the line rises above. */
  columns: readonly Column[];
  color: string;
  /** Set for "now", the one moment that moves on. */
  isPulsing?: boolean;
};

const REACH = 40;
const HALF_WORD = 18;

/** Where the word of such a line stands. */
export function momentLabelBox(x: number, axisY: number, columns: readonly Column[]): Box {
  const sides = { left: x - HALF_WORD, right: x + HALF_WORD };
  const below = columns.filter(({ left, right }) => left < sides.right && sides.left < right);
  const lineTop = Math.min(axisY - REACH, ...below.map(({ words }) => words.top));
  return { ...sides, top: lineTop - 20, bottom: lineTop - 7 };
}

/** A moment that all others are seen from, such as now. */
export function MomentLine({ label, x, axisY, columns, color, isPulsing = false }: MomentLineProps) {
  const { bottom } = momentLabelBox(x, axisY, columns);
  return (
    <g>
      <line
        x1={x}
        x2={x}
        y1={bottom + 7}
        y2={axisY + REACH}
        stroke={color}
        strokeDasharray="3"
        className={classNames('pointer-events-none opacity-75', isPulsing && 'moment-now')}
      />
      <text
        x={x}
        y={bottom - 3}
        fill={color}
        textAnchor="middle"
        className="pointer-events-none text-[0.6875rem]"
      >
        {label}
      </text>
      {isPulsing && <circle cx={x} cy={axisY} fill={color} className="moment-now-dot" />}
    </g>
  );
}
