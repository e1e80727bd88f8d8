import { isBuilt } from '../../../lib/features.js';
import type { useProviderAvailability } from '../../../lib/use-provider-availability.js';
import { NODE_TYPES } from '../../nodes/node-types.js';
import type { PaletteEntry } from './palette-entries.js';

type Availability = ReturnType<typeof useProviderAvailability>;

/** The entries that lead to something: the feature exists, its node can be drawn, and there is a key for it. */
export function selectEntries(entries: PaletteEntry[], availability: Availability): PaletteEntry[] {
  return entries.filter(
    ({ nodeType, needs, feature }) =>
      (!feature || isBuilt(feature)) &&
      (!nodeType || hasNodeType(nodeType)) &&
      (!needs || availability[needs]),
  );
}

export function hasNodeType(nodeType: string): boolean {
  return Object.hasOwn(NODE_TYPES, nodeType);
}
