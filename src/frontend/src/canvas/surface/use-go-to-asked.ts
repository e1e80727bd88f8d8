import { useReactFlow } from '@xyflow/react';
import { useEffect } from 'react';
import { useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import { useCanvas } from '../controller/canvas-context.js';
import { centreOn } from './centre-on.js';

/** The widget has no view to move before it is drawn. */
const DRAWING_MS = 150;

/** Shows the message through which a link has led here, such as one that was read in the Explorer. */
export function useGoToAsked(): void {
  const canvas = useCanvas();
  const flow = useReactFlow();
  const asked = useNavigation(({ initialNodeIds }) => initialNodeIds);
  // biome-ignore lint/correctness/useExhaustiveDependencies: where the user goes from there is up to them
  useEffect(() => {
    if (!asked) return;
    const timer = setTimeout(() => {
      useNavigation.setState({ initialNodeIds: null });
      const node = asked.map(canvas.getNode).find(Boolean);
      if (node) centreOn(flow, node, 1);
      else showToast('That message is no longer on this canvas. The latest ones are.', 6000);
    }, DRAWING_MS);
    return () => clearTimeout(timer);
  }, [asked]);
}
