import { useReactFlow } from '@xyflow/react';
import { type ReactNode, useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { foldText } from '#shared/texts/fold-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { useController } from '../controller/canvas-context.js';
import { useGraphSummary } from '../nodes/kit/context/use-graph-summary.js';
import { centreOn } from '../surface/centre-on.js';
import { FAR_ZOOM } from '../surface/questions.js';
import { CanvasSearchProvider } from './canvas-search.js';
import { FindBar } from './find-bar.js';
import { foldedTextOf } from './node-text.js';

/** Opens with Ctrl+F or Command+F; the nodes below learn what is being looked for. */
export function FindInGraph({ children }: { children: ReactNode }) {
  const { canvas, store } = useController();
  const flow = useReactFlow();
  const field = useRef<HTMLInputElement>(null);
  /** Where the user was before they went to the bar. */
  const lastPlace = useRef<HTMLElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [typed, setTyped] = useState('');
  /** None before the first step: typing does not move the view. */
  const [currentId, setCurrentId] = useState<string | null>(null);
  // Each new term draws the nodes again, which must not hold up the typing.
  const term = useDeferredValue(typed);
  const matches = useGraphSummary(useCallback((nodes: CanvasNode[]) => findNodes(nodes, term), [term]));
  const search = useMemo(() => ({ term, matchedNodeIds: new Set(matches) }), [term, matches]);

  useEffect(() => {
    function onKeyDown(event: KeyboardEvent): void {
      if (event.key.toLowerCase() !== 'f' || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      setIsOpen(true);
      // It may be open already, with the focus elsewhere.
      field.current?.focus();
      field.current?.select();
    }
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);

  /** Goes round at both ends. */
  function showNext(step: 1 | -1): void {
    // Whoever types fast presses Enter before the matches of the term are drawn.
    const found = findNodes(canvas.getNodes(), typed);
    const current = found.indexOf(currentId ?? '');
    const next = step > 0 ? current + 1 : Math.max(current, 0) - 1;
    const node = canvas.getNode(found.at(next % found.length) ?? '');
    if (!node) return;
    setCurrentId(node.id);
    store.setState(({ nodes }) => ({ nodes: selectOnly(nodes, node.id) }));
    // From afar, nobody could read what was found.
    centreOn(flow, node, flow.getZoom() < FAR_ZOOM ? 1 : flow.getZoom());
  }

  function close(): void {
    const found = currentId && `.react-flow__node[data-id="${CSS.escape(currentId)}"]`;
    for (const place of [lastPlace.current, found && document.querySelector<HTMLElement>(found)]) {
      if (!place) continue;
      place.focus({ preventScroll: true });
      // What is gone or hidden by now does not take it.
      if (document.activeElement === place) break;
    }
    lastPlace.current = null;
    setIsOpen(false);
    changeTerm('');
  }

  function changeTerm(text: string): void {
    setTyped(text);
    setCurrentId(null);
  }

  return (
    <CanvasSearchProvider value={search}>
      {children}
      {isOpen && (
        <FindBar
          field={field}
          onEnterFrom={(place) => {
            lastPlace.current = place;
          }}
          term={typed}
          position={`${matches.indexOf(currentId ?? '') + 1} / ${matches.length}`}
          onTermChange={changeTerm}
          onNext={() => showNext(1)}
          onPrevious={() => showNext(-1)}
          onClose={close}
        />
      )}
    </CanvasSearchProvider>
  );
}

function findNodes(nodes: CanvasNode[], term: string): string[] {
  const wanted = foldText(toLine(term));
  if (!wanted) return [];
  return nodes.filter(({ data }) => foldedTextOf(data).includes(wanted)).map(({ id }) => id);
}

function selectOnly(nodes: CanvasNode[], nodeId: string): CanvasNode[] {
  return nodes.map((node) =>
    (node.selected ?? false) === (node.id === nodeId) ? node : { ...node, selected: node.id === nodeId },
  );
}
