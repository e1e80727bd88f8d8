import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { CLOUD_PROVIDERS, mapProviders, PROVIDERS } from '#shared/models/catalog.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { anthropicForm } from './fake-provider/anthropic-form.js';
import { readRequest, sendEvents, sendJson } from './fake-provider/exchange.js';
import { geminiForm } from './fake-provider/gemini-form.js';
import { listModels } from './fake-provider/list-models.js';
import { asksToThink } from './fake-provider/model-refusals.js';
import { createObedientModel } from './fake-provider/obedient-model.js';
import { openaiChatForm } from './fake-provider/openai-chat-form.js';
import { openaiResponsesForm } from './fake-provider/openai-responses-form.js';
import { writePracticeAnswer } from './fake-provider/practice-answer.js';
import { drawPracticePicture } from './fake-provider/practice-picture.js';
import type {
  FakeAnswer,
  FakeBlock,
  FakeRequest,
  FakeUsage,
  Fault,
  WireForm,
} from './fake-provider/reply.js';
import { readOutputLimit } from './fake-provider/request-reading.js';

export type { FakeBlock, FakeRequest } from './fake-provider/reply.js';

export type ReplyOptions = {
  /** Answers only requests to this provider or model; other requests leave the reply waiting. */
  to?: string;
  usage?: Partial<FakeUsage>;
  /** Before the first byte. */
  delayMs?: number;
  /** Until a test has done something meanwhile, however long that takes. */
  after?: Promise<unknown>;
  /** Between the events of a stream. */
  pauseMs?: number;
  outOfTokens?: boolean;
  /** What the model thinks before it answers, unless it is told not to. Its output limit has to hold that as well. */
  thoughtTokens?: number;
  /** Another model than the one that was asked, which the answer names. */
  by?: string;
  /** The connection breaks in the middle of the answer. */
  cutOff?: boolean;
  /** What the provider reports in the middle of a stream, in place of the rest. */
  breakdown?: string;
};

type Reply = ReplyOptions &
  (
    | { blocks: FakeBlock[] }
    | { refusal: { category?: string } }
    | { status: number; message: string }
    | { status: number; body: object }
  );

export type FakeProvider = Awaited<ReturnType<typeof startFakeProvider>>;

const FAILURES: Record<number, string> = {
  401: 'Invalid API key',
  429: 'Rate limit reached, please try again later',
  500: 'Internal server error',
  529: 'Overloaded',
};

/**
 * A server on this machine that speaks like all providers. It answers from a queue, in order; once
 * the queue is empty it makes up practice answers. What breaks a provider's published rules it refuses as they do.
 */
export async function startFakeProvider({ port = 0 }: { port?: number } = {}) {
  let queue: Reply[] = [];
  let writeOwnAnswer = writePracticeAnswer;
  const requests: FakeRequest[] = [];
  let ended: ReadonlySet<string> = new Set();

  const server = createServer((req, res) => {
    answer(req, res).catch((error) => res.destroy(error));
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve);
  });
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const baseUrls = mapProviders(({ dialect }, id) => `${origin}/${id}${dialect === 'openai' ? '/v1' : ''}`);

  async function answer(req: IncomingMessage, res: ServerResponse) {
    const listed = req.method === 'GET' && listModels(req.url);
    if (listed) return sendJson(res, 200, listed);
    const request = await readRequest(req);
    if (!request) return sendJson(res, 404, { error: { message: `Nothing answers at ${req.url}` } });
    requests.push(request);
    res.on('close', () => {
      request.cancelled = !res.writableFinished;
    });

    const form = findForm(request.path);
    const { toError } = form ?? (request.provider === 'google' ? geminiForm : openaiChatForm);
    if (!hasKey(request)) return sendJson(res, 401, toError(401, 'Invalid API key: none was sent'));
    const fault = form?.findFault(request);
    if (fault) {
      const { message, param }: Fault = typeof fault === 'string' ? { message: fault } : fault;
      return sendJson(res, 400, toError(400, message, param));
    }

    if (ended.has(request.model)) {
      const message = `The model \`${request.model}\` does not exist or you do not have access to it.`;
      return sendJson(res, 404, toError(404, message));
    }
    const reply = takeReply(request) ?? (await makeReply(request));
    if (reply.delayMs) await pause(reply.delayMs);
    await reply.after;
    if ('body' in reply) return sendJson(res, reply.status, reply.body);
    if ('status' in reply) return sendJson(res, reply.status, toError(reply.status, reply.message));
    if (!form) return sendJson(res, 404, toError(404, `Only replyRaw can answer at ${request.path}`));
    const content = toAnswer(reply, request);
    const answered = { ...request, model: reply.by ?? request.model };
    if (form.isStreamed(request)) {
      const events = form.toEvents(content, answered);
      if (reply.breakdown) {
        const data = form.toError(500, reply.breakdown);
        // Google's events have no names.
        const event = request.provider === 'google' ? undefined : 'error';
        events.splice(events.length / 2, events.length, { event, data });
      }
      return sendEvents(res, events, reply);
    }
    sendJson(res, 200, form.toBody(content, answered), reply.cutOff);
  }

  async function makeReply(request: FakeRequest): Promise<Reply> {
    const picture = await drawPracticePicture(request);
    return picture ? { status: 200, body: picture } : { blocks: writeOwnAnswer(request) };
  }

  function takeReply({ provider, model }: FakeRequest): Reply | undefined {
    const index = queue.findIndex(({ to }) => to === undefined || to === provider || to === model);
    return index < 0 ? undefined : queue.splice(index, 1)[0];
  }

  function reply(content: string | FakeBlock[], options: ReplyOptions = {}): void {
    queue.push({ ...options, blocks: typeof content === 'string' ? [content] : content });
  }

  function fail(
    status: number,
    message = FAILURES[status] ?? 'Something went wrong',
    options: ReplyOptions = {},
  ): void {
    queue.push({ ...options, status, message });
  }

  return {
    /** For `createProviderClients`. */
    baseUrls,
    /** For a process that shall call this server in place of the providers. */
    env: Object.fromEntries(CLOUD_PROVIDERS.map((id) => [PROVIDERS[id].baseUrlVariable, baseUrls[id]])),
    /** Everything that was asked, oldest first. */
    requests,
    /** Queues an answer: a text, or several texts, thoughts and tool calls in their order. */
    reply,
    /** Queues what comes once the function is called that this returns: all that a test does first may take any time. */
    hold(answer: string | FakeBlock[] | { status: number } = ''): () => void {
      let release = () => {};
      const after = new Promise<void>((resolve) => {
        release = resolve;
      });
      if (typeof answer === 'object' && 'status' in answer) fail(answer.status, undefined, { after });
      else reply(answer, { after });
      return release;
    },
    refuse(category?: string, options: ReplyOptions = {}) {
      queue.push({ ...options, refusal: { category } });
    },
    /** Queues an error in the provider's own form, such as 429 or 529. */
    fail,
    /** Queues an answer's whole body, for what the other ways cannot say and for other paths, such as pictures. */
    replyRaw(body: object, options: ReplyOptions & { status?: number } = {}) {
      queue.push({ status: 200, ...options, body });
    },
    /** Once the queue is empty, follows every order in what the model reads, until `reset`. */
    obey() {
      writeOwnAnswer = createObedientModel();
    },
    /** From now on, these models are refused, and no others. */
    end(models: Iterable<string>) {
      ended = new Set(models);
    },
    /** Forgets all requests and all replies that still wait. */
    reset() {
      queue = [];
      writeOwnAnswer = writePracticeAnswer;
      requests.length = 0;
    },
    async stop() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}

function findForm(path: string): WireForm | undefined {
  if (path === '/v1/messages') return anthropicForm;
  if (path === '/v1/chat/completions') return openaiChatForm;
  if (path === '/v1/responses') return openaiResponsesForm;
  return /^\/v1beta\/models\/[^/]+:(generate|streamGenerate)Content/.test(path) ? geminiForm : undefined;
}

function hasKey({ provider, headers }: FakeRequest): boolean {
  if (provider === 'google') return Boolean(headers['x-goog-api-key']);
  return Boolean(headers.authorization || (provider === 'anthropic' && headers['x-api-key']));
}

function toAnswer(
  reply: ReplyOptions & ({ blocks: FakeBlock[] } | { refusal: object }),
  { body }: FakeRequest,
): FakeAnswer {
  const wanted = 'blocks' in reply ? reply.blocks : [];
  const room = readOutputLimit(body) - (asksToThink('none')(body) ? 0 : (reply.thoughtTokens ?? 0));
  const isCut = reply.thoughtTokens !== undefined && countTokens(wanted) > room;
  const blocks = isCut ? [] : wanted;
  return {
    blocks,
    refusal: 'refusal' in reply ? reply.refusal : undefined,
    outOfTokens: isCut || (reply.outOfTokens ?? false),
    usage: {
      input: countTokens(body),
      output: countTokens(blocks),
      cacheRead: 0,
      cacheCreation: 0,
      ...reply.usage,
    },
  };
}

/** Near enough: four letters are about one token. */
function countTokens(value: JsonRecord | FakeBlock[]): number {
  return Math.ceil(JSON.stringify(value).length / 4);
}
