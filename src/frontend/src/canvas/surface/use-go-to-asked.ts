import { useReactFlow } from '@xyflow/react';
import { useEffect } from 'react';
import { useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { toLine } from '#shared/texts/to-line.js';
import { useController } from '../controller/canvas-context.js';
import { readableTexts } from '../find/node-text.js';
import { centreOn } from './centre-on.js';

/** The widget has no view to move before it is drawn. */
const DRAWING_MS = 150;

/** Shows the message through which a link has led here, such as one that was read in the Explorer. */
export function useGoToAsked(): void {
  const { store } = useController();
  const flow = useReactFlow();
  const asked = useNavigation(({ initialSection }) => initialSection);
  // biome-ignore lint/correctness/useExhaustiveDependencies: where the user goes from there is up to them
  useEffect(() => {
    if (!asked) return;
    const timer = setTimeout(() => {
      useNavigation.setState({ initialSection: null });
      const node = findMessage(store.getState().nodes, asked);
      if (node) centreOn(flow, node, 1);
      else showToast('That message is no longer on this canvas. The latest ones are.', 6000);
    }, DRAWING_MS);
    return () => clearTimeout(timer);
  }, [asked]);
}

/** The latest one that says it: the same may have been asked before. */
function findMessage(nodes: readonly CanvasNode[], message: string): CanvasNode | undefined {
  const wanted = toLine(message);
  return nodes.findLast(({ data }) => readableTexts(data).some((text) => toLine(text) === wanted));
}
