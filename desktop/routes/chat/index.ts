import { Router } from 'express';
import { CLOUD_PROVIDERS, PROVIDERS } from '#shared/models/catalog.js';
import { createAssistantStreamRoute } from './assistant-stream/index.js';
import { type ChatContext, createChatToolkit } from './chat-toolkit.js';
import { createContinueRoute } from './continue.js';
import { createExternalAgentFrame } from './external-agent-frame.js';
import { createMultiTurnRoute } from './multi-turn/index.js';
import { createClaudeChatRoute } from './providers/claude/claude-chat.js';
import { createClaudeStreamRoute } from './providers/claude/claude-stream.js';
import { createGeminiChatRoute } from './providers/gemini/gemini-chat.js';
import { createGeminiStreamRoute } from './providers/gemini/gemini-stream.js';
import { createLocalStreamRoute } from './providers/local-stream.js';
import { createOpenAIChatRoute } from './providers/openai/openai-chat.js';
import { createOpenAIStreamRoute } from './providers/openai/openai-stream.js';

/**
 * Every chat surface of the server. A route is a file of its own beside this one: its factory takes the toolkit and
 * returns a router, and is listed here.
 */
export function createChatRoutes(context: ChatContext) {
  const chat = createChatToolkit(context);

  const router = Router();
  // Ahead of everything, so that no route reads an agent's words as the user's.
  router.use(createExternalAgentFrame(chat));
  router.use(createLocalStreamRoute(chat));
  router.use(createMultiTurnRoute(chat));
  router.use(createClaudeChatRoute(chat));
  router.use(createGeminiChatRoute(chat));
  for (const provider of CLOUD_PROVIDERS.filter((id) => PROVIDERS[id].dialect === 'openai')) {
    router.use(createOpenAIChatRoute(chat, provider));
    router.use(createOpenAIStreamRoute(chat, provider));
  }
  router.use(createAssistantStreamRoute(chat));
  router.use(createClaudeStreamRoute(chat));
  router.use(createGeminiStreamRoute(chat));
  router.use(createContinueRoute(chat));
  router.use(chat.keptAnswers.router);
  return router;
}
