import { followCommands } from '../lib/follow-commands.js';

type ViewCommands = {
  switchView(view: string): void;
  switchFlowsSubView(subView: string): void;
  selectProject(projectId: string): void;
};

/** Lets agents choose what the interface shows, until stopped. */
export function subscribeViewCommands(commands: ViewCommands): () => void {
  return followCommands('/api/command-channel/view-subscribe', ({ type, view, subView, projectId }) => {
    // Agents know the context screen by its older name.
    if (type === 'switch-view' && typeof view === 'string')
      commands.switchView(view === 'memory' ? 'context' : view);
    if (type === 'switch-flows-subview' && typeof subView === 'string') commands.switchFlowsSubView(subView);
    if (type === 'select-project' && typeof projectId === 'string') commands.selectProject(projectId);
  });
}
