import { followTopic } from '#lib/window/window-topics.js';
import { createAfterWriting } from './after-writing.js';

type ViewCommands = {
  switchView(view: string): void;
  switchFlowsSubView(subView: string): void;
  selectProject(projectId: string): void;
};

/** Lets agents choose what the interface shows, until stopped. */
export function subscribeViewCommands(commands: ViewCommands): () => void {
  const afterWriting = createAfterWriting();
  const unfollow = followTopic('view-commands', {
    onEvent: (message) =>
      afterWriting.run(() => {
        // Agents know the context screen by its older name.
        if (message.type === 'switch-view')
          commands.switchView(message.view === 'memory' ? 'context' : message.view);
        if (message.type === 'switch-flows-subview') commands.switchFlowsSubView(message.subView);
        if (message.type === 'select-project') commands.selectProject(message.projectId);
      }),
  });
  return () => {
    unfollow();
    afterWriting.stop();
  };
}
