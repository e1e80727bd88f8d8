/*
 * Fetches the record of one custom node by its id and reads it into a node, or null while there is
 * no successful answer.
 */
import { useMemo } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import type { CustomNodeAnswer } from '#shared/graph/custom-nodes.js';
import { readCustomNode } from './read-custom-node.js';

/** What the server knows of a kind of node. */
export function useCustomNode(customNodeId: string, name?: string) {
  const { data, error, isLoading } = useAnswer<CustomNodeAnswer>(
    `/api/custom-nodes/${encodeURIComponent(customNodeId)}`,
    { failure: { otherwise: 'Failed to load custom node ({status})' } },
  );
  const node = useMemo(
    () => (data?.success ? readCustomNode(data.node, data.node.component, customNodeId, name) : null),
    [data, customNodeId, name],
  );
  // A failed request comes first; an answer that arrived but reports no success supplies its own
  // error.
  return { node, isLoading, error: error ?? (data && !data.success ? data.error : null) };
}
