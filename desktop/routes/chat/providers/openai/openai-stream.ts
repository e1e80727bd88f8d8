import {
  type ChatMessage,
  joinText,
  prependSystemText,
  readKnownTime,
} from '#desktop/utils/models/chat/chat-messages.js';
import { buildSystemAnchor } from '#desktop/utils/models/chat/system-anchor.js';
import type { RoundMessage } from '#desktop/utils/models/model-rounds/model-round.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import type { ExecuteRequestTool } from '../../local-services.js';
import { createProviderStreamRoute } from '../stream-route.js';
import { askModel, playStreamedRounds, runStreamedTool, type StreamTurn, sayAnswer } from '../stream-turn.js';
import { toReadableMessages } from './openai-messages.js';

/** Calls of the model and of tools together. */
const MAX_STEPS = 25;

const MAX_OUTPUT_TOKENS = 8000;

const TOOL_NUDGE =
  '\n\nIMPORTANT: When writing code, HTML, or any file content, ALWAYS use the write_file_content tool to create the file rather than outputting code inline in your response. This ensures the file is saved to the project workspace where it can be previewed and rendered. After writing a file, you can use read_file_content to verify it was saved correctly.';

const DOCUMENTS_TIP =
  'Tip: To read a listed document, call get-document-chunks with { sourceName } (and optional chunkQuery). Avoid fs-read for ingested documents.';

export function createOpenAIStreamRoute(chat: ChatToolkit, provider: CloudProvider) {
  return createProviderStreamRoute(chat, provider, '\n\n', (turn) => answer(chat, turn));
}

async function answer(chat: ChatToolkit, turn: StreamTurn): Promise<void> {
  const executeTool = withDocumentsTip(turn);
  const messages: RoundMessage[] = toReadableMessages(composePrompt(turn));

  await playStreamedRounds(turn, {
    limits: { steps: MAX_STEPS, toolsPerStep: 0 },
    async askModel(mayCallTools) {
      const toolChoice = mayCallTools ? undefined : 'none';
      const answer = await askModel(chat, turn, { messages, toolChoice, maxTokens: MAX_OUTPUT_TOKENS });
      return { answer, calls: sayAnswer(turn, answer) ? answer.toolCalls : [] };
    },
    tellModel: (round) => void messages.push(round),
    runCall: (call, id) => runStreamedTool(turn, call, id, executeTool),
  });
}

function composePrompt({ messages, toolMode, tools }: StreamTurn): ChatMessage[] {
  const prompt = prependSystemText(messages, buildSystemAnchor(tools, readKnownTime(messages)));
  if (toolMode === 'none') return prompt;
  const index = prompt.findIndex(({ role }) => role === 'system');
  return prompt.with(index, { role: 'system', content: joinText(prompt[index]?.content) + TOOL_NUDGE });
}

/** Models take listed documents for files, which they are not. */
function withDocumentsTip({ executeTool, write }: StreamTurn): ExecuteRequestTool {
  return async (name, args) => {
    const result = await executeTool(name, args);
    if (name === 'list-ingested-documents') {
      write({ type: 'assistantText', text: DOCUMENTS_TIP, notice: true });
    }
    return result;
  };
}
