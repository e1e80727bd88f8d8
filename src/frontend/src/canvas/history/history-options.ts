export type HistoryOptions = {
  /** Only the synthesis of earlier roundtables, for a local model, which has little room. */
  compactRoundtableContext?: boolean;
  /** For the assistant's own chat: attached files whole, no tool calls, and no names of other models. */
  forAssistant?: boolean;
};
