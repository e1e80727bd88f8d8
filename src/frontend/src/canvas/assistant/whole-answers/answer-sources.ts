/*
 * These records hold what differs between the Claude, Gemini and Lumora routes, so that one submit
 * path can serve them without branching on a provider. A submitter is built around one record,
 * which then travels through the request, the layout of the answer and the report of a failure.
 * The label functions turn message, text type or tool group into what the nodes show. The list of
 * hand-over types decides whether a text may leave for another input node.
 */
import { countOf } from '#lib/words/count-of.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { PROVIDER_THEME } from '../../graph/node-themes.js';
import type { ToolCallGroup } from '../../history/group-tool-turns.js';

/** How the routes differ that give an answer as a whole. */
export type AnswerSource = {
  path: string;
  /**
   * When unset, the field is left out of the request body altogether.
   */
  toolMode?: 'prefer';
  /** Said of the request until the answer names its model. */
  model: string;
  /** The assistant has a history of its own kind, and can interview the user. */
  isAssistant: boolean;
  inputType: string;
  answerType: string;
  colour: string;
  /** Input nodes on which a text may travel on instead of being shown. */
  handsOverTo: readonly string[];
  labelText: (type: string) => string;
  labelTools: (group: ToolCallGroup) => string;
  /**
   * Used where the answer was shown here; a text that was handed on gets the label of the
   * hand-over instead.
   */
  labelSent: (message: string) => string;
  failedLabel: string;
  /** Comes before the server's own words. */
  refusal: string;
  /**
   * For errors that did not come as an ApiError, such as a lost connection.
   */
  describeFailure: (reason: string) => string;
  /**
   * Shown as a toast once the answer is laid out, and skipped when the text goes on to another
   * node.
   */
  praise?: string;
};

/**
 * Types without an entry, such as assistantText, are labelled 'Chat:'.
 */
const TEXT_LABELS: Record<string, string> = {
  thought: 'Thinking:',
  action: 'Action:',
  summary: 'Summary:',
};

const GROUP_NAMES = {
  file_operations: 'File Operations',
  data_query: 'Data Queries',
  system: 'System',
  mixed: 'Mixed',
};

/**
 * Three calls in a mixed group read "Mixed - 3 tools", a single one "Mixed - 1 tool".
 */
const labelTools = ({ groupType, toolCalls }: ToolCallGroup) =>
  `${GROUP_NAMES[groupType]} - ${countOf(toolCalls.length, 'tool')}`;
const labelSent = (message: string) => `You: ${shortenText(message, 30, '...')}`;

export const CLAUDE: AnswerSource = {
  path: '/api/claude-chat',
  model: 'claude-sonnet-4-20250514',
  isAssistant: false,
  inputType: 'claudeInput',
  answerType: 'claudeResponse',
  colour: PROVIDER_THEME.claude.accent,
  handsOverTo: ['claudeInput', 'gptInput', 'grokInput', 'lumoraInput'],
  labelText: () => 'Claude:',
  labelTools,
  labelSent,
  failedLabel: 'Claude Error - Try Again',
  refusal: 'Claude Error: ',
  describeFailure: () => 'Failed to connect to Claude. Please try again.',
};

/**
 * Unlike the other two, this source repeats the reason of a lost connection in its toast.
 */
export const GEMINI: AnswerSource = {
  path: '/api/gemini-chat',
  toolMode: 'prefer',
  model: 'gemini-2.5-flash',
  isAssistant: false,
  inputType: 'geminiInput',
  answerType: 'geminiResponse',
  colour: PROVIDER_THEME.gemini.accentMuted,
  handsOverTo: ['claudeInput', 'gptInput', 'grokInput', 'geminiInput'],
  labelText: () => 'Gemini:',
  labelTools: ({ toolCalls }) => `Tool Group (${countOf(toolCalls.length, 'call')})`,
  labelSent: () => 'Message sent',
  failedLabel: 'Error - Ready to try again',
  refusal: 'Gemini Error: ',
  describeFailure: (reason) => `Error communicating with Gemini: ${reason}`,
  praise: 'Gemini responded successfully!',
};

/**
 * The empty hand-over list means that no next node is ever found, so these answers end on the
 * canvas.
 */
export const LUMORA: AnswerSource = {
  path: '/api/chat',
  toolMode: 'prefer',
  model: 'claude-sonnet-4-20250514',
  isAssistant: true,
  inputType: 'lumoraInput',
  answerType: 'lumoraResponse',
  colour: PROVIDER_THEME.lumora.accent,
  handsOverTo: [],
  labelText: (type) => ownValue(TEXT_LABELS, type) ?? 'Chat:',
  labelTools,
  labelSent,
  failedLabel: 'Lumora Error - Try Again',
  refusal: 'Error: ',
  // The reason itself is logged by submitWholeAnswer just before this text is shown.
  describeFailure: () => 'Network error. See console.',
};
