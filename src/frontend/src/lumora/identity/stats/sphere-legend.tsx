/*
 * Lists what each color in the sphere stands for. The entries are put together once, when the
 * module loads, from the shared color tables, so a changed color shows here without an edit.
 */
import { ASIDE_COLOR } from '#lib/scene/solar/sphere-data.js';
import { GENUS_COLORS, GENUS_LABELS } from '#lib/words/genera.js';

/**
 * Every genus with a color needs a label too. The labels serve as React keys below, so no two may
 * be the same.
 */
const COLORS = [
  ...Object.entries(GENUS_COLORS).map(([genus, color]) => ({ label: GENUS_LABELS[genus]!, color })),
  { label: 'Asides', color: ASIDE_COLOR },
];

export function SphereLegend() {
  return (
    <section>
      <h2 className="mb-2 font-semibold text-sm">Sphere Colors</h2>
      <ul className="flex flex-wrap gap-x-4 gap-y-1 text-ink-soft text-xs">
        {COLORS.map(({ label, color }) => (
          <li key={label} className="flex items-center gap-1.5">
            <span aria-hidden className="size-2 rounded-full" style={{ background: color }} />
            {label}
          </li>
        ))}
      </ul>
    </section>
  );
}
