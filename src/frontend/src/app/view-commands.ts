import { followCommands } from '../lib/follow-commands.js';

type ViewCommands = {
  switchView(view: string): void;
  switchFlowsSubView(subView: string): void;
  selectProject(projectId: string): void;
  showChanges(category: string): void;
};

/** Lets agents choose what the interface shows, and tells what has changed, until stopped. */
export function subscribeViewCommands(commands: ViewCommands): () => void {
  return followCommands({
    isCanvas: false,
    onMessage(message) {
      // Agents know the context screen by its older name.
      if (message.type === 'switch-view')
        commands.switchView(message.view === 'memory' ? 'context' : message.view);
      if (message.type === 'switch-flows-subview') commands.switchFlowsSubView(message.subView);
      if (message.type === 'select-project') commands.selectProject(message.projectId);
      if (message.type === 'changed') commands.showChanges(message.category);
    },
  });
}
