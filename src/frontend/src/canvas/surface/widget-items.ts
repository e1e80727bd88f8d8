import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { nameNode } from './name-node.js';

/** What the widget gets of a node or an edge. Others of its members could change the page or break it. */
const MEMBERS: ReadonlySet<string> = new Set([
  ...['id', 'type', 'data', 'style', 'className', 'selected', 'hidden'],
  ...['position', 'width', 'height', 'measured', 'draggable', 'dragging', 'resizing'],
  ...['source', 'target', 'sourceHandle', 'targetHandle', 'markerEnd', 'animated'],
]);

/** Colours, sizes and names. No address of another machine can be written with these signs alone. */
const PLAIN_LOOK = /^(?!.*\/\/)[\w #%.,()+*/-]*$/;

/** One result for each object, so that the widget draws only what has changed. */
const known = new WeakMap<object, object>();

export function toWidgetNode(node: CanvasNode): CanvasNode {
  return remember(node, () => ({ ...toWidgetItem(node), ariaLabel: nameNode(node) }));
}

export function toWidgetEdge(edge: CanvasEdge): CanvasEdge {
  return remember(edge, () => ({ ...toWidgetItem(edge), ariaLabel: 'Connection', domAttributes: NO_STOP }));
}

/** They come before all nodes, and the arrow keys lead to them. */
const NO_STOP = { tabIndex: -1 };

/**
 * Nodes and edges also come from files and from agents. A background image, say, would be fetched as soon as it is drawn,
 * and that request could carry what a model knows to whoever owns the address.
 */
function toWidgetItem<Item extends object>(item: Item): Item {
  const members = Object.entries(item).filter(([name, value]) => MEMBERS.has(name) && isUsable(name, value));
  return Object.fromEntries(members.map(([name, value]) => [name, toUsable(name, value)])) as Item;
}

function remember<Item extends object>(item: Item, make: () => Item): Item {
  const made = known.get(item) ?? make();
  known.set(item, made);
  return made as Item;
}

function toUsable(name: string, value: unknown): unknown {
  const isLook = name === 'style' || (name === 'markerEnd' && isRecord(value));
  return isLook ? selectPlain(recordOf(value)) : value;
}

/** The widget draws the node or edge in its usual way without what it could not read. */
function isUsable(name: string, value: unknown): boolean {
  // It would take what every object inherits for the component of such a type.
  if (name === 'type') return !(String(value) in Object.prototype);
  if (name === 'width' || name === 'height') return Number.isFinite(value);
  if (name === 'measured') return isRecord(value) && [value.width, value.height].every(Number.isFinite);
  return true;
}

function selectPlain(look: JsonRecord): JsonRecord {
  return Object.fromEntries(Object.entries(look).filter(([, value]) => isPlain(value)));
}

function isPlain(value: unknown): boolean {
  return typeof value === 'number' || (typeof value === 'string' && PLAIN_LOOK.test(value));
}
