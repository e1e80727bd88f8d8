import { useEffect } from 'react';
import { useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import { useCanvas } from '../controller/canvas-context.js';

/** Shows the message through which a link has led here, such as one that was read in the Explorer. */
export function useGoToAsked(): void {
  const canvas = useCanvas();
  const asked = useNavigation(({ initialNodeIds }) => initialNodeIds);
  useEffect(() => {
    if (!asked) return;
    // Where the user goes from there is up to them.
    useNavigation.setState({ initialNodeIds: null });
    const node = asked.map(canvas.getNode).find(Boolean);
    if (node) canvas.showNode(node.id, { isAsked: true });
    else showToast('That message is no longer on this canvas. The latest ones are.', 6000);
  }, [asked, canvas]);
}
