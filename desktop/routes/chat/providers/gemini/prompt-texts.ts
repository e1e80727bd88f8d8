/**
 * Holds the fixed texts that the streamed Gemini route adds to a conversation. The preamble goes
 * in front when tools are allowed, and the guidance joins the system text of each request. The two
 * nudges are pushed as user messages when an answer is not accepted. Tests match some of the
 * opening words.
 */
export const TOOL_PREAMBLE =
  'When helpful, call a function using functionCall. Prefer performing at least one memory-search relevant to the latest user request, then briefly summarize results before continuing. Do not narrate JSON; emit actual functionCall parts.';

export const EMPTY_REPLY_NUDGE =
  'Please either provide a brief text update or call a relevant tool if helpful. Do not return an empty response.';

/**
 * Also sent when the wait for a first call ends in NoCallError.
 */
export const FIRST_STEP_NUDGE =
  'If a tool would help, please call one now. For example, use functionCall name "memory-search" with a concise query derived from the user\'s request. After the tool response, write 1-2 sentences.';

/**
 * The tool names are plain text here and do not follow turn.tools.
 */
export const TOOL_GUIDANCE =
  'You can use tools via functionCall. Available tools: memory-search (searches memories, conversations, and notebook pages - user-created notes organized by Identity → Domain → Subdomain), conversation-summaries, conversation-search, memory-info, project-list, list-ingested-documents, get-document-chunks, get-specific-chunk-content. Do NOT copy or narrate past transcripts or strings like call:...; only use structured functionCall. Provide concise text between tool calls. Example: emit a part with {functionCall:{name:"memory-search", args:{query:"kestrelbAY", maxResults:5}}} then, after tool results are provided back, continue with brief assistant text.';
