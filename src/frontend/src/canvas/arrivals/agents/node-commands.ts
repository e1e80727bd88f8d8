import { raise } from '#lib/window/window-events.js';
import { fieldsForText } from '#shared/graph/given-text.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { USER } from '#shared/graph/message-author.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { isProgramText, signProgramTexts } from '#shared/graph/program-texts.js';
import { randomId } from '#shared/values/random-id.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps, Point } from '../../controller/canvas-ops.js';
import { removeNodes } from '../../controller/user-changes.js';
import { offerWayBack } from '../../controller/way-back.js';
import { readDraft } from '../../graph/kept-drafts.js';
import { AGENT, findAuthor } from '../../streams/message-author.js';
import { nameNode } from '../../surface/name-node.js';
import { requireData, requireNode, requirePoint } from './command-params.js';
import type { CommandHandlers } from './run-command.js';

const BOX = { width: 400, height: 300 };
const MARGIN = 30;
const MOST_MOVES = 20;
/** On the screen, from the top left corner of the canvas. */
const DEFAULT_PLACE = { x: 600, y: 300 };

/** What agents may do with single nodes. */
export function createNodeCommands(canvas: CanvasOps): CommandHandlers {
  return {
    'add-node'({ type, position, data, style, text }) {
      const nodeType = textOf(type);
      const { size, templateSize } = findNodeKind(nodeType) ?? {};
      const given = {
        ...requireData(data ?? {}),
        ...(textOf(text) && fieldsForText(nodeType, textOf(text))),
      };
      const node = {
        id: `mcp-${randomId(8)}`,
        type: nodeType,
        position: findFreePlace(canvas, position ? requirePoint(position) : findDefaultPlace(canvas)),
        data: { projectId: canvas.projectId, ...signTexts({ type: nodeType, data: {} }, given) },
        style: style ? recordOf(style) : templateSize && size,
      };
      canvas.setNodes((nodes) => [...nodes, node]);
      canvas.showNode(node.id);
      return { nodeId: node.id, type, position: node.position };
    },

    'remove-node'({ nodeId }) {
      const node = requireNode(canvas, nodeId);
      removeNodes(canvas, [node.id], { message: `An agent removed “${nameNode(node)}”` });
      return { removed: node.id };
    },

    'move-node'({ nodeId, position: wanted }) {
      const { id } = requireNode(canvas, nodeId);
      const position = requirePoint(wanted);
      canvas.setNodes((nodes) => nodes.map((node) => (node.id === id ? { ...node, position } : node)));
      return { nodeId: id, position };
    },

    'get-node-data'({ nodeId }) {
      const { id, type, position, data } = requireNode(canvas, nodeId);
      return { graphId: canvas.graphId, id, type, position, data };
    },

    'update-node-data'({ nodeId, data }) {
      const node = requireNode(canvas, nodeId);
      writeInto(canvas, node, requireData(data));
      return { nodeId: node.id, updated: true };
    },

    'set-node-content'({ nodeId, text }) {
      const node = requireNode(canvas, nodeId);
      const { id, type = '' } = node;
      // Taken for an empty one, a missing text would wipe what the user has written.
      if (typeof text !== 'string') throw new Error('text must be a string');
      const field = type === 'codeNode' ? 'code' : 'inputText';
      writeInto(canvas, node, fieldsForText(type, text));
      if (field === 'inputText') raise('kestrelbay:sync-input-text', { nodeId: id, text });
      return { nodeId: id, contentSet: true, field };
    },

    'run-script'({ nodeId }) {
      const { id, type, data } = requireNode(canvas, nodeId);
      if (type !== 'codeNode') {
        throw new Error(`Node "${id}" is type "${type}", not a Script node (codeNode)`);
      }
      const button = document.querySelector<HTMLElement>(
        `[data-nodeid="${CSS.escape(id)}"] button[data-run]`,
      );
      if (!button) {
        throw new Error(`Run button not found for Script node "${id}". Is the node visible on canvas?`);
      }
      button.click();
      return { nodeId: id, triggered: true, label: data.label ?? 'Script' };
    },
  };
}

/** The user can take back what an agent has put in the place of their own words. */
function writeInto(canvas: CanvasOps, node: CanvasNode, given: NodeData): void {
  const { id, data } = node;
  const draft = readDraft(canvas.graphId, id);
  if ('inputText' in given && draft?.trim() && findAuthor(node, draft) === USER) {
    throw new Error(`The user is writing in node "${id}". Add one of your own.`);
  }
  const written = signTexts(node, given);
  const replaced = Object.keys(given).filter(
    (name) => written[name] !== data[name] && !isProgramText(data, name),
  );
  canvas.updateNodeData(id, written);
  if (replaced.length === 0) return;
  offerWayBack(canvas, `An agent has rewritten “${nameNode(node)}”`, () => {
    const current = canvas.getNode(id)?.data ?? {};
    const isSame = (name: string) => current[name] === written[name];
    const all = Object.keys(written);
    // What the user has written since is newer. What an agent has must not get the name of the user, whose words were there.
    const lost = all.every(isSame) ? all : replaced.filter(isSame);
    canvas.updateNodeData(id, Object.fromEntries(lost.map((name) => [name, data[name]])));
  });
}

/** What agents write is theirs, whoever they name as its author. */
function signTexts({ type = '', data: known }: Pick<CanvasNode, 'type' | 'data'>, given: NodeData): NodeData {
  const data = signProgramTexts(given, known);
  if (!type.endsWith('Input')) return data;
  const { source: _, inputSource: __, ...fields } = data;
  const isNew = (field: string) => textOf(fields[field]) !== '' && fields[field] !== known[field];
  return {
    ...fields,
    ...(isNew('userMessage') && { source: AGENT }),
    ...(isNew('inputText') && { inputSource: AGENT }),
  };
}

function findDefaultPlace(canvas: CanvasOps): Point {
  const { x, y, zoom } = canvas.getViewport();
  return { x: (DEFAULT_PLACE.x - x) / zoom, y: (DEFAULT_PLACE.y - y) / zoom };
}

/** Goes to the right until nothing is in the way, but not for ever. */
function findFreePlace(canvas: CanvasOps, { x: startX, y }: Point): Point {
  let x = startX;
  for (let moves = 0; moves < MOST_MOVES && isTaken(canvas.getNodes(), { x, y }); moves++) {
    x += BOX.width + 2 * MARGIN;
  }
  return { x, y };
}

function isTaken(nodes: CanvasNode[], { x, y }: Point): boolean {
  return nodes.some(({ position, width, height, measured }) => {
    const right = position.x + (width ?? measured?.width ?? BOX.width);
    const bottom = position.y + (height ?? measured?.height ?? BOX.height);
    return (
      x < right + MARGIN &&
      x + BOX.width + MARGIN > position.x &&
      y < bottom + MARGIN &&
      y + BOX.height + MARGIN > position.y
    );
  });
}
