import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { listIn, recordIn, textIn } from '../../../graph/node-fields.js';
import { formatLocalTime } from '../../../history/message-time.js';
import { describeProfile } from './profile-text.js';
import { block, heading, joinPieces, line, list } from './text-pieces.js';
import { describeCalls } from './tool-call-text.js';

const DEBUG_PIECES: Record<string, (data: NodeData) => string[]> = {
  profileContext: ({ profile }) => [describeProfile(recordIn(profile))],
  codeNode: ({ code, runnerOutput }) => [block('Code', code), block('Output', joinLines(runnerOutput))],
  lumoraResponse: ({ content, timestamp }) => [
    textIn(content),
    line('Timestamp', timestamp && formatLocalTime(timestamp)),
  ],
  lumoraInput: ({ userMessage, interactionState }) => [textIn(userMessage), line('Status', interactionState)],
  textOutput: ({ textToDisplay, runnerOutput }) => [textIn(textToDisplay), block('Output', runnerOutput)],
  toolCall: ({ toolName, toolArgs, toolResult, status, errorDetails }) => [
    line('Tool', toolName),
    block('Arguments', toolArgs),
    block('Result', toolResult),
    line('Status', status),
    block('Error Details', errorDetails),
  ],
  toolCallGroup: ({ summary, groupType, expandedToolId, toolCalls }) => [
    line('summary', summary),
    line('groupType', groupType),
    line('expandedToolId', expandedToolId),
    describeCalls(listIn(toolCalls).map(recordIn)),
  ],
  userContext: (data) => [
    block('Identity', data.identity),
    line('Current Project', data.currentProject),
    list('Recent Projects', listIn(data.recentProjects), (project) => {
      const { name, description } = recordIn(project);
      return `${name}: ${description || 'No description'}`;
    }),
    list('Key Preferences', listIn(data.keyPreferences), (entry) => {
      const { category, preference } = recordIn(entry);
      return `${category}: ${preference}`;
    }),
    line('Context Hints', listIn(data.contextHints).join(', ')),
    line('Recent Tools', listIn(data.recentTools).join(', ')),
    line('Working Memory Count', data.workingMemoryCount),
  ],
  contextGate: ({ enabled, gateType, description, tracks }) => [
    enabled === undefined ? '' : `Gate Status: ${enabled ? 'Open' : 'Closed'}`,
    line('Gate Type', gateType),
    block('Description', description),
    list('Enabled Tracks', Object.entries(recordIn(tracks)), (track) => {
      const [name, isOn] = track as [string, unknown];
      return `${name}: ${isOn ? 'enabled' : 'disabled'}`;
    }),
  ],
  fileBrowser: ({ currentPath, status, errorMessage }) => [
    line('Current Path', currentPath),
    line('Status', status),
    line('Error', errorMessage),
  ],
};

/** All that a node holds, laid out for somebody who looks for a fault. */
export function composeNodeDebugText({ type = '', data }: CanvasNode): string {
  const describe = ownValue(DEBUG_PIECES, type) ?? describeAny;
  return joinPieces([heading(textIn(data.label)), ...describe(data)]);
}

function describeAny({ label, ...data }: NodeData): string[] {
  const text = textIn(data.content) || textIn(data.description);
  if (text) return [text];
  return Object.entries(data).map(([field, value]) => line(field, textIn(value)));
}

function joinLines(output: unknown): unknown {
  return Array.isArray(output) ? output.join('\n') : output;
}
