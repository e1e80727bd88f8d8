/** So much is read at a glance. */
const MAX_LENGTH = 15_000;

const HINT =
  'The canvas is too large to show at once. Each group is connected nodes, such as a conversation: call this again with its nodeId to see it whole.';

/**
 * What an assistant sees of a canvas: all of it, or, where that is too much, its groups of connected nodes. With a node,
 * the group around it, what is nearest first.
 */
export function viewGraph({ nodes, edges, ...graph }, nodeId) {
  const neighbours = listNeighbours(nodes, edges);
  if (nodeId) {
    if (!neighbours.has(nodeId)) throw new Error(`Node "${nodeId}" not found`);
    const ids = findGroup(neighbours, nodeId);
    const byId = new Map(nodes.map((node) => [node.id, node]));
    return {
      ...graph,
      nodes: Array.from(ids, (id) => byId.get(id)),
      edges: edges.filter(({ source }) => ids.has(source)),
    };
  }
  if (JSON.stringify([nodes, edges]).length <= MAX_LENGTH) return { ...graph, nodes, edges };
  return { ...graph, hint: HINT, groups: listGroups(nodes, neighbours) };
}

function listGroups(nodes, neighbours) {
  const groupOf = new Map();
  for (const { id, type, data } of nodes) {
    const known = groupOf.get(id);
    if (known) {
      known.ends = data.preview;
      continue;
    }
    const ids = findGroup(neighbours, id);
    const group = { nodeId: id, type, nodeCount: ids.size, begins: data.preview };
    for (const member of ids) groupOf.set(member, group);
  }
  return [...new Set(groupOf.values())];
}

function listNeighbours(nodes, edges) {
  const neighbours = new Map(nodes.map(({ id }) => [id, []]));
  for (const { source, target } of edges) {
    // An edge may have outlived its node.
    if (!neighbours.has(source) || !neighbours.has(target)) continue;
    neighbours.get(source).push(target);
    neighbours.get(target).push(source);
  }
  return neighbours;
}

function findGroup(neighbours, nodeId) {
  const ids = new Set([nodeId]);
  // A set hands out what is added to it meanwhile.
  for (const id of ids) for (const other of neighbours.get(id)) ids.add(other);
  return ids;
}
