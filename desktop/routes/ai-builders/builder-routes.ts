/*
 * Builds an Express router that lists, creates, reads, deletes and streams chats for whichever
 * builder it is given, with the URL prefix, name field and chat store all taken from that builder.
 * Routes that name a chat first resolve its id to a stored path, or refuse with a 404. The stream
 * route loads the earlier turns, saves the user's message, and hands the turn to playBuilderTurn,
 * which gets callbacks for writing events and saving text.
 */
import { Router } from 'express';
import { appendJsonLine } from '#base/files/json-lines.js';
import type {
  BuilderChatAnswer,
  BuilderCreatedAnswer,
  BuilderEvent,
  BuilderListAnswer,
  BuilderTurn,
} from '#shared/graph/ai-builders.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { describeProviderFailure } from '../../utils/models/chat/provider-failure.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { startNdjson } from '../../utils/system/http/streams.js';
import { BUILDER_MODEL, type Builder } from '../../utils/tools/ai-builders/builder.js';
import { readTurns, remove, withoutFailedTries } from '../../utils/tools/ai-builders/builder-chats.js';
import { type BuilderServices, playBuilderTurn } from '../../utils/tools/ai-builders/play-builder-turn.js';

/** The conversations with one builder. */
export function createBuilderRoutes(builder: Builder, services: BuilderServices) {
  const { path, nameField, chats } = builder;

  async function requireChat(builderId: string): Promise<string> {
    // refuseMissing returns never, so the result narrows to a plain string and callers need no
    // null check.
    return (await chats.find(builderId)) ?? refuseMissing();
  }

  const router = Router()
    .get(`/${path}/list`, async (_req, res) => {
      res.json({ success: true, builders: await chats.list() } satisfies BuilderListAnswer);
    })

    .post(`/${path}/create`, async (req, res) => {
      const { builderId, name } = await chats.create(recordOf(req.body)[nameField]);
      res.json({ success: true, builderId, [nameField]: name } satisfies BuilderCreatedAnswer);
    })

    .get(`/${path}/:builderId`, async ({ params: { builderId } }, res) => {
      // The screen has stored those that the builder has not.
      const turns = (await readTurns(await requireChat(builderId))) as BuilderTurn[];
      res.json({ success: true, builderId, turns } satisfies BuilderChatAnswer);
    })

    /** What the builder has written stays. */
    .delete(`/${path}/:builderId`, async ({ params: { builderId } }, res) => {
      await remove(await requireChat(builderId));
      res.json({ success: true, builderId });
    })

    .post(`/${path}/:builderId/stream`, async ({ params: { builderId }, body }, res) => {
      // Both checks run before the stream opens, so a refusal here is thrown out of the handler
      // rather than written as an error event.
      const message = requireMessage(body);
      const chat = await requireChat(builderId);
      const sent = { type: 'user', content: message };
      // The new message is added so that the filter sees the history ending with it, then sliced
      // off because the turn carries it separately. Reading before any save also keeps it from
      // appearing twice.
      const turns = withoutFailedTries([...(await readTurns(chat)), sent]).slice(0, -1);

      async function save(type: 'user' | 'assistant', content: string): Promise<void> {
        // The user may have deleted the conversation meanwhile, and a new line would bring it back.
        if (!(await chats.find(builderId))) return;
        await appendJsonLine(chat, { type, content, timestamp: new Date().toISOString() });
      }

      // A builder that keeps unanswered messages stores this one before the key check, so it
      // survives a missing key. For other builders the save waits until that check has passed.
      if (builder.keepsUnanswered) await save('user', message);
      const stream = startNdjson(res);
      const write = (event: BuilderEvent) => stream.write(event);
      try {
        if (builder.keepsUnanswered) write({ type: 'start' });
        if (!services.providers.hasKey('anthropic')) throw new Error(builder.missingKeyMessage);
        if (!builder.keepsUnanswered) {
          write({ type: 'start', provider: 'anthropic', model: BUILDER_MODEL });
          await save('user', message);
        }
        const saveText = (text: string) => save('assistant', text);
        const { signal } = stream;
        const turn = { turns, message, saveText, requireChat: () => requireChat(builderId), write, signal };
        await playBuilderTurn(builder, turn, services);
      } catch (error) {
        services.debugLog('[ai-builders] a turn ended early');
        // The stream has already started, so the failure travels as an event instead of an HTTP
        // status.
        write({ type: 'error', error: describeProviderFailure(error) });
      }
      stream.end();
    });

  return router;
}

export function requireMessage(body: unknown): string {
  const message = textOf(recordOf(body).message);
  // An empty message is refused just like a missing one.
  if (!message) throw new Refusal(400, 'Message is required');
  return message;
}

export function refuseMissing(): never {
  throw new Refusal(404, 'Builder chat not found');
}
