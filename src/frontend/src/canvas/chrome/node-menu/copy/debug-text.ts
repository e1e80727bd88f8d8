import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { listOf, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import { formatLocalTime } from '../../../history/message-time.js';
import { describeProfile } from './profile-text.js';
import { block, heading, joinPieces, line, list } from './text-pieces.js';
import { describeCalls } from './tool-call-text.js';

const DEBUG_PIECES: Record<string, (data: NodeData) => string[]> = {
  profileContext: ({ profile }) => [describeProfile(recordOf(profile))],
  codeNode: ({ code, runnerOutput }) => [block('Code', code), block('Output', joinLines(runnerOutput))],
  lumoraResponse: ({ content, timestamp }) => [
    textOf(content),
    line('Timestamp', timestamp && formatLocalTime(timestamp)),
  ],
  lumoraInput: ({ userMessage, interactionState }) => [textOf(userMessage), line('Status', interactionState)],
  textOutput: ({ textToDisplay, runnerOutput }) => [textOf(textToDisplay), block('Output', runnerOutput)],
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
    describeCalls(listOf(toolCalls).map(recordOf)),
  ],
  userContext: (data) => [
    block('Identity', data.identity),
    line('Current Project', data.currentProject),
    list('Recent Projects', listOf(data.recentProjects), (project) => {
      const { name, description } = recordOf(project);
      return `${name}: ${description || 'No description'}`;
    }),
    list('Key Preferences', listOf(data.keyPreferences), (entry) => {
      const { category, preference } = recordOf(entry);
      return `${category}: ${preference}`;
    }),
    line('Context Hints', listOf(data.contextHints).join(', ')),
    line('Recent Tools', listOf(data.recentTools).join(', ')),
    line('Working Memory Count', data.workingMemoryCount),
  ],
  contextGate: ({ enabled, gateType, description, tracks }) => [
    enabled === undefined ? '' : `Gate Status: ${enabled ? 'Open' : 'Closed'}`,
    line('Gate Type', gateType),
    block('Description', description),
    list('Enabled Tracks', Object.entries(recordOf(tracks)), (track) => {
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
  return joinPieces([heading(textOf(data.label)), ...describe(data)]);
}

function describeAny({ label, ...data }: NodeData): string[] {
  const text = textOf(data.content) || textOf(data.description);
  if (text) return [text];
  return Object.entries(data).map(([field, value]) => line(field, textOf(value)));
}

function joinLines(output: unknown): unknown {
  return Array.isArray(output) ? output.join('\n') : output;
}
