import { Router } from 'express';
import { createAssistantStreamRoute } from './assistant-stream/index.js';
import { type ChatContext, createChatToolkit } from './chat-toolkit.js';
import { createContinueRoute } from './continue.js';
import { createExternalAgentFrame } from './external-agent-frame.js';
import { createMultiTurnRoute } from './multi-turn/index.js';

/**
 * Every chat surface of the server. A route is a file of its own beside this one: its factory takes the toolkit and
 * returns a router, and is listed here.
 */
export function createChatRoutes(context: ChatContext) {
  const chat = createChatToolkit(context);

  const router = Router();
  // Ahead of everything, so that no route reads an agent's words as the user's.
  router.use(createExternalAgentFrame(chat));
  router.use(createMultiTurnRoute(chat));
  router.use(createAssistantStreamRoute(chat));
  router.use(createContinueRoute(chat));
  return router;
}
