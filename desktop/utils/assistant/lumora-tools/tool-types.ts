import type { OverlayConversation } from '#shared/lumora/lumora-chat.js';
import type { CanvasChange, CanvasChangeOutcome, DocumentUpdate } from '#shared/lumora/lumora-tool-events.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import type { NeedsYes } from '../../tools/consent/ask-first.js';
import type { SpecialToolResult, StreamTurnOptions } from '../lumora-streaming/turn-types.js';

/** The assistant's own tools, beside those that all chats share. */
export type LumoraTools = {
  /** All that one turn may use: the shared tools that the assistant is allowed, then her own for these views. */
  getLumoraTools(...views: (string | undefined)[]): ToolDefinition[];
  /** Each screen that has tools of its own, with what they do. */
  toolPlaces: readonly string[];
  /** Made anew for each turn. */
  createSpecialTools(turn: ToolTurn): OnSpecialTool;
};

/**
 * Answers null for the shared tools that the assistant is allowed; any other tool that it does not know it refuses. Never
 * rejects.
 */
export type OnSpecialTool = NonNullable<StreamTurnOptions['onSpecialTool']>;

/** What a tool knows of the turn in which it runs. */
export type ToolTurn = {
  /** The screen on which the user sent the message. It stays the same for the whole turn. */
  currentView?: string;
  /** What that screen tells about itself, such as `graphId` of the canvas. Empty when it tells nothing. */
  viewContext: JsonRecord;
  currentProjectId?: string;
  /** With the user's message of this turn, but without the reply. */
  conversation: Readonly<OverlayConversation>;
  /** Aborted when the user stops the turn, or its window is gone. */
  signal: AbortSignal;
  /** Tells the window of a change that is on disk. */
  writeEvent(event: DocumentUpdate): void;
  /** Has the window change the canvas, and waits for what it says to that: at most two seconds. Never rejects. */
  changeCanvas(change: CanvasChange): Promise<CanvasChangeOutcome>;
};

/** What the user asks in this turn. */
export function readQuestion({ messages }: ToolTurn['conversation']): string {
  return messages.findLast(({ role }) => role === 'user')?.content ?? '';
}

/** Tools of one kind. Each family is a line in `tool-families.ts`. */
export type ToolFamily = {
  /** The id of the screen on which they are offered; without one, they are offered everywhere. */
  view?: string;
  /** What that screen is called. */
  place?: string;
  /** Otherwise a call from another screen is refused. */
  runsAnywhere?: true;
  tools: LumoraTool[];
};

export type LumoraTool = {
  name: string;
  /** Speaks to the model as "you". */
  description: string;
  parameters: JsonRecord;
  /** Where the texts come from that it reads, if neither the user nor the application wrote them. */
  source?: string;
  needsYes: NeedsYes<ToolTurn>;
  /**
   * The model reads the answer as JSON; only a `SpecialToolResult` it gets as it is. What went wrong is thrown, as a
   * `ToolError` where the message is meant for the model.
   */
  run(args: JsonRecord, turn: ToolTurn): ToolAnswer | Promise<ToolAnswer>;
  /** The words for a call from another screen, in place of the usual ones. */
  refuse?(currentView: string): string;
};

export type ToolAnswer = object | SpecialToolResult;
