/** So much is read at a glance. */
const MAX_LENGTH = 15_000;

const HINT =
  'The canvas is too large to show at once. Each group is connected nodes, such as a conversation: call this again with its nodeId to see it whole.';

/**
 * What an assistant sees of a canvas: all of it, or, where that is too much, its groups of connected nodes. With a node,
 * the group around it, what is nearest first.
 */
export function viewGraph({ nodes: all, edges: drawn, ...graph }, nodeId) {
  const [nodes, edges] = [all.map(outlineNode), drawn.map(outlineEdge)];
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

/** What only the program itself needs of a node. Of an answer, some of it repeats the whole text. */
const INNER_FIELDS = new Set([
  'actualInputTokens',
  'actualOutputTokens',
  'cacheCreationTokens',
  'cacheReadTokens',
  'contextVariant',
  'inputSource',
  'interactionState',
  'isWaiting',
  'madeFrom',
  'openTurns',
  'programTexts',
  'segments',
  'sentFrom',
  'threadId',
  'tokensRecordedAt',
  'turnId',
  'turnIds',
]);

/** Without `data`, it is one that the user keeps private, or of a canvas that is not saved yet. */
export function viewNode({ data = {}, ...node }) {
  const { inputText, ...fields } = data;
  const told = Object.entries(fields).filter(([name]) => !INNER_FIELDS.has(name));
  // Of what was written into them, nodes keep a second copy in the field that they show.
  const isShown = told.some(([, value]) => value === inputText);
  return { ...node, data: { ...Object.fromEntries(told), ...(!isShown && { inputText }) } };
}

/** Each word costs an assistant part of its memory, so what is empty or told already is left out. */
function outlineNode({ id, type, position: { x, y }, data }) {
  const { label, title, status, streamStatus, contentLength, preview } = data;
  const name = title || label;
  return {
    id,
    type,
    position: { x: Math.round(x), y: Math.round(y) },
    ...(name && { title: name }),
    // Of an empty node, the title is all there is to show: nobody has written that.
    ...(preview && preview !== name && { begins: preview }),
    ...(contentLength > (preview?.length ?? 0) && { contentLength }),
    ...((streamStatus || status) && { status: streamStatus || status }),
  };
}

function outlineEdge({ id, source, target, data }) {
  return { id, source, target, ...(data?.autoForward && { autoForward: true }) };
}

function listGroups(nodes, neighbours) {
  const groupOf = new Map();
  for (const { id, type, begins } of nodes) {
    const known = groupOf.get(id);
    if (known) {
      if (begins) known.ends = begins;
      continue;
    }
    const ids = findGroup(neighbours, id);
    const group = { nodeId: id, type, nodeCount: ids.size, begins };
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
