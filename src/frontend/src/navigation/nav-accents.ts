/*
 * Maps each navigation accent to the class names that colour a group's menu entries.
 * NavGroupDropdown looks up one record by the group's accent and uses it for all its entries. The
 * Record type makes the compiler demand a style for every accent, so a new accent has to be added
 * here too. Accent names need not match the palette: cyan uses sky, and green uses emerald.
 */
import type { NavAccent } from './nav-groups.js';

/**
 * An entry gets either selected alone, or rest together with hover; marker fills the thin bar at
 * the left of the selected one.
 */
type AccentStyle = { rest: string; hover: string; selected: string; marker: string };

/** How the entries of a group's list look. Whole class names, because the style sheet is made from what it finds. */
export const NAV_ACCENT_STYLES: Record<NavAccent, AccentStyle> = {
  violet: {
    rest: 'text-violet-200',
    hover: 'hover:bg-violet-400/15',
    selected: 'bg-violet-400/20 text-violet-100',
    marker: 'bg-violet-400',
  },
  cyan: {
    rest: 'text-sky-200',
    hover: 'hover:bg-sky-400/15',
    selected: 'bg-sky-400/20 text-sky-100',
    marker: 'bg-sky-400',
  },
  teal: {
    rest: 'text-teal-200',
    hover: 'hover:bg-teal-400/15',
    selected: 'bg-teal-400/20 text-teal-100',
    marker: 'bg-teal-400',
  },
  amber: {
    rest: 'text-amber-200',
    hover: 'hover:bg-amber-400/15',
    selected: 'bg-amber-400/20 text-amber-100',
    marker: 'bg-amber-400',
  },
  green: {
    rest: 'text-emerald-200',
    hover: 'hover:bg-emerald-400/15',
    selected: 'bg-emerald-400/20 text-emerald-100',
    marker: 'bg-emerald-400',
  },
  rose: {
    rest: 'text-rose-200',
    hover: 'hover:bg-rose-400/15',
    selected: 'bg-rose-400/20 text-rose-100',
    marker: 'bg-rose-400',
  },
  fuchsia: {
    rest: 'text-fuchsia-200',
    hover: 'hover:bg-fuchsia-400/15',
    selected: 'bg-fuchsia-400/20 text-fuchsia-100',
    marker: 'bg-fuchsia-400',
  },
};
