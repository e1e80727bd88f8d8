type MomentLineProps = {
  label: string;
  x: number;
  axisY: number;
  color: string;
  /** Set for "now", the one moment that moves on. */
  isPulsing?: boolean;
};

const REACH = 40;

/** Where the word of such a line stands. */
export function momentLabelBox(x: number, axisY: number) {
  return { left: x - 18, right: x + 18, top: axisY - REACH - 20, bottom: axisY - REACH - 7 };
}

/** A moment that all others are seen from, such as now. */
export function MomentLine({ label, x, axisY, color, isPulsing = false }: MomentLineProps) {
  const pulses = isPulsing && !matchMedia('(prefers-reduced-motion: reduce)').matches;
  const pulse = (attributeName: string, values: string) =>
    pulses && <animate attributeName={attributeName} values={values} dur="2.8s" repeatCount="indefinite" />;
  return (
    <g>
      <g opacity={0.75}>
        <line
          x1={x}
          x2={x}
          y1={axisY - REACH}
          y2={axisY + REACH}
          stroke={color}
          strokeDasharray="3"
          className="pointer-events-none"
        />
        <text
          x={x}
          y={axisY - REACH - 10}
          fill={color}
          textAnchor="middle"
          className="pointer-events-none text-[0.6875rem]"
        >
          {label}
        </text>
        {pulse('opacity', '0.75;0.35;0.75')}
      </g>
      {isPulsing && (
        <circle cx={x} cy={axisY} r={3} fill={color}>
          {pulse('r', '2.5;4;2.5')}
          {pulse('opacity', '0.6;1;0.6')}
        </circle>
      )}
    </g>
  );
}
