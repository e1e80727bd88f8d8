import { isRecord } from '../../../shared/records.js';

type ViewCommands = {
  switchView(view: string): void;
  switchFlowsSubView(subView: string): void;
  selectProject(projectId: string): void;
};

const FIRST_DELAY_MS = 3000;
const LONGEST_DELAY_MS = 30_000;

/** Follows the server's stream of view commands, through which agents steer the interface, until stopped. */
export function subscribeViewCommands(commands: ViewCommands): () => void {
  let delayMs = FIRST_DELAY_MS;
  let source: EventSource | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;

  function subscribe() {
    source = new EventSource('/api/command-channel/view-subscribe');
    source.onopen = () => {
      delayMs = FIRST_DELAY_MS;
    };
    source.onmessage = (message) => carryOut(message.data, commands);
    source.onerror = () => {
      source?.close();
      retry = setTimeout(subscribe, delayMs);
      delayMs = Math.min(delayMs * 1.5, LONGEST_DELAY_MS);
    };
  }

  subscribe();
  return () => {
    source?.close();
    clearTimeout(retry);
  };
}

function carryOut(text: string, commands: ViewCommands) {
  const command = parse(text);
  if (!isRecord(command)) return;
  const { type, view, subView, projectId } = command;
  // Agents know the context screen by its older name.
  if (type === 'switch-view' && typeof view === 'string')
    commands.switchView(view === 'memory' ? 'context' : view);
  if (type === 'switch-flows-subview' && typeof subView === 'string') commands.switchFlowsSubView(subView);
  if (type === 'select-project' && typeof projectId === 'string') commands.selectProject(projectId);
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
