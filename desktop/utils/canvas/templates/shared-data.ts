import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { findNodeKind, type NodeKind } from '#shared/graph/node-kinds.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

/** What all profiles may see of a node in a template: of which kind it is, and how that is set. */
export function pickSharedData(type: string, data: unknown): JsonRecord {
  if (!isRecord(data)) return {};
  const kind: NodeKind = findNodeKind(type) ?? {
    name: type.startsWith(CUSTOM_NODE_PREFIX) ? 'Custom node' : 'Node',
  };
  const settings = (kind.settings ?? []).filter((field) => data[field] !== undefined);
  return {
    ...(data.label !== undefined && { label: kind.name }),
    ...kind.data,
    ...(kind.restingStatus && { status: kind.restingStatus }),
    ...Object.fromEntries(settings.map((field) => [field, data[field]])),
  };
}
