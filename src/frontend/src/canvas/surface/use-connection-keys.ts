import { useEffect } from 'react';
import { announce } from '#lib/window/announce.js';
import { showToast } from '#lib/window/toast.js';
import { useController } from '../controller/canvas-context.js';
import { nameNode } from './name-node.js';

const EXIT = '.react-flow__handle.source';
const NODE = '.react-flow__node';
const EDGE = '.react-flow__edge';

/** What those hear who rest on a node or a connection. */
export const KEY_HINTS = {
  'node.a11yDescription.default':
    'Enter selects it, then the arrow keys move it. Its last button connects it; from there, the right arrow key leads along its connections.',
  'edge.a11yDescription.default':
    'The left and right arrow keys lead to its ends, up and down to the other connections of the node. The menu key shows what can be done with it.',
};

/**
 * Nodes are connected by keyboard, too: Enter on the exit of one begins, Enter on another ends. The connections themselves
 * are no stops for Tab, since there are as many as nodes; the arrow keys lead along them.
 */
export function useConnectionKeys(element: HTMLElement): void {
  const { canvas } = useController();
  useEffect(() => {
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };

    element.addEventListener('keydown', onKeyDown, options);
    element.addEventListener('focusin', nameEdge, options);
    return () => listening.abort();

    function onKeyDown(event: KeyboardEvent): void {
      const { key, target } = event;
      if (!(target instanceof Element) || !target.matches(`${EXIT}, ${NODE}, ${EDGE}`)) return;
      const isTaken =
        key === 'Enter' || key === ' ' || key === 'Escape' ? connect(key, target) : go(key, target);
      if (!isTaken) return;
      event.preventDefault();
      event.stopPropagation();
    }

    function connect(key: string, target: Element): boolean {
      const begun = element.querySelector<HTMLElement>('.react-flow__handle.clickconnecting');
      if (!begun) {
        if (key === 'Escape' || !target.matches(EXIT)) return false;
        (target as HTMLElement).click();
        showToast('Now go to the other node and press Enter. Escape ends it.', 8000);
        return true;
      }
      const entry = target.closest(NODE)?.querySelector<HTMLElement>('.react-flow__handle.target');
      // A second press on the same exit ends it without a connection.
      const end = key === 'Escape' || begun.closest(NODE) === target.closest(NODE) ? begun : entry;
      const before = canvas.getEdges().length;
      end?.click();
      if (canvas.getEdges().length > before) announce('Connected.');
      return true;
    }

    function go(key: string, target: Element): boolean {
      const id = target.closest<HTMLElement>(`${NODE}, ${EDGE}`)?.dataset.id;
      const edges = canvas.getEdges();
      const edge = edges.find((each) => each.id === id);
      if (!edge) {
        const first = edges.find(({ source }) => source === id);
        return key === 'ArrowRight' && target.matches(EXIT) && focus(EDGE, first?.id);
      }
      if (key === 'ArrowLeft') return focus(NODE, edge.source);
      if (key === 'ArrowRight') return focus(NODE, edge.target);
      const step = { ArrowUp: -1, ArrowDown: 1 }[key];
      const others = edges.filter(({ source }) => source === edge.source);
      return step !== undefined && focus(EDGE, others.at((others.indexOf(edge) + step) % others.length)?.id);
    }

    function focus(kind: string, id = ''): boolean {
      const item = element.querySelector<HTMLElement>(`${kind}[data-id="${CSS.escape(id)}"]`);
      item?.focus();
      return item !== null;
    }

    /** Only now: what its ends are called changes while answers arrive. */
    function nameEdge({ target }: FocusEvent): void {
      if (!(target instanceof SVGElement) || !target.matches(EDGE)) return;
      const edge = canvas.getEdges().find(({ id }) => id === target.dataset.id);
      const [from, to] = [edge?.source, edge?.target].map((id = '') => canvas.getNode(id));
      if (from && to)
        target.setAttribute('aria-label', `Connection from ${nameNode(from)} to ${nameNode(to)}`);
    }
  }, [canvas, element]);
}
