import { openFlowsSubView, openView, useNavigation } from '#lib/window/navigation.js';

/** The canvas takes it as soon as it is there. */
export function putOnCanvas(id: string): void {
  useNavigation.setState({ initialCustomNodeId: id });
  openFlowsSubView('flows');
  openView('flows');
}
