import type {
  ContentBlock,
  Message,
  MessageCreateParamsNonStreaming,
  ThinkingConfigParam,
  ToolResultBlockParam,
} from '@anthropic-ai/sdk/resources/messages';
import type { JsonRecord } from '../../../../../src/shared/records.js';
import { toCachedSystem, toCachedTools } from '../../../../utils/chat/anthropic-cache.js';
import {
  needsExplicitThinkingDisabled,
  resolveAnthropicCall,
  supportsAdaptiveThinking,
} from '../../../../utils/chat/anthropic-helpers.js';
import {
  joinSystemTexts,
  prependSystemText,
  withoutSystemMessages,
} from '../../../../utils/chat/chat-messages.js';
import { explainClaudeSilence } from '../../../../utils/chat/silent-answers.js';
import { buildSystemAnchor } from '../../../../utils/chat/system-anchor.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { guardArguments } from '../request-tools.js';
import { createProviderStreamRoute } from '../stream-route.js';
import { reportUsage, runStreamedTool, type StreamTurn, sayText } from '../stream-turn.js';
import { findArgsError, joinTextBlocks, toPastAnswer, toToolResult } from './claude-messages.js';

/** Each may be followed by tools. */
const MAX_MODEL_CALLS = 6;

/** Thoughts, words and the arguments of tools share it. */
const MAX_OUTPUT_TOKENS = 64_000;

export function createClaudeStreamRoute(chat: ChatToolkit) {
  return createProviderStreamRoute(chat, 'anthropic', (turn) => answer(chat, turn));
}

async function answer(chat: ChatToolkit, turn: StreamTurn): Promise<void> {
  const { apiModel: model, requestOptions, contextVariant } = resolveAnthropicCall(turn.model);
  const showsThinking =
    chat.settingsManager.getSettings().anthropicShowThinking === true && supportsAdaptiveThinking(model);
  const client = await chat.providers.anthropic();
  const prompt = prependSystemText(turn.redact(turn.messages), buildSystemAnchor(turn.tools));
  const tools = toCachedTools(turn.tools);
  const thinking = chooseThinking(model, showsThinking);
  let messages = withoutSystemMessages(prompt) as MessageCreateParamsNonStreaming['messages'];

  for (let calls = 0; calls < MAX_MODEL_CALLS; calls++) {
    const body: MessageCreateParamsNonStreaming = {
      model,
      max_tokens: MAX_OUTPUT_TOKENS,
      system: toCachedSystem(joinSystemTexts(prompt)),
      messages,
      ...(tools.length > 0 && { tools }),
      ...(thinking && { thinking }),
    };
    const { provider, toolMode } = turn;
    const route = '/claude-chat/stream';
    chat.captureInspection({
      provider,
      model: turn.model,
      route,
      streaming: true,
      tools,
      messages,
      toolMode,
      rawBody: body,
    });
    const response = await client.messages.stream(body, requestOptions).finalMessage();
    const { content } = response;
    reportUsage(chat, turn, response, { model, contextVariant });
    const thoughts = showsThinking ? joinThoughts(content) : '';
    if (thoughts) turn.write({ type: 'thinking', text: thoughts });
    sayText(turn, joinTextBlocks(content, '\n\n'));
    const notice = explainClaudeSilence(response);
    if (notice) {
      // Shown, but not said by the model: memory keeps only its own words.
      turn.write({ type: 'assistantText', text: notice });
      return;
    }

    const results = toolMode === 'none' ? [] : await runTools(turn, response);
    if (results.length === 0) return;
    // The thoughts go back with the rest: without them the provider would not let the model go on.
    messages = [
      ...messages,
      { role: 'assistant', content: toPastAnswer(content, results) },
      { role: 'user', content: results },
    ];
  }
}

function chooseThinking(model: string, isShown: boolean): ThinkingConfigParam | undefined {
  if (isShown) return { type: 'adaptive', display: 'summarized' };
  return needsExplicitThinkingDisabled(model) ? { type: 'disabled' } : undefined;
}

function joinThoughts(content: ContentBlock[]): string {
  return content
    .flatMap((block) => (block.type === 'thinking' && block.thinking ? [block.thinking] : []))
    .join('\n\n');
}

async function runTools(turn: StreamTurn, response: Message): Promise<ToolResultBlockParam[]> {
  const results: ToolResultBlockParam[] = [];
  for (const block of response.content) {
    if (block.type !== 'tool_use') continue;
    const { id, name, input } = block;
    const executeTool = guardArguments(turn.executeTool, findArgsError(response, block));
    const outcome = await runStreamedTool(turn, { id, name, args: (input ?? {}) as JsonRecord }, executeTool);
    results.push(toToolResult(outcome.id, outcome));
  }
  return results;
}
