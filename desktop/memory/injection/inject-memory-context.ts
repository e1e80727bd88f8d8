/*
 * Before a chat request reaches its model, this code builds a bundle of memory and writes it into
 * the request's messages. The middleware and tellMemories both end in addMemories: it drops the
 * layers that the caller or its audience may not have, fits the rest to a token budget and puts
 * them into a preface. A named conversation that goes on keeps the preface it began with, and what
 * is new goes into an aside. Whatever fails on the way is caught in orWithout, so that the chat
 * itself still proceeds.
 */
import type { Request, RequestHandler, Response } from 'express';
import { isOutside } from '#store/privacy/audience.js';
import { isExternalAgentRequest } from '../../utils/models/chat/provenance.js';
import { isLocalModelId } from '../../utils/models/model-id/model-id.js';
import type { BuildContextBundle } from '../bundle/build-bundle.js';
import { genusFromPath } from '../bundle/genus.js';
import { type BundlePiece, type LayerName, sumTokens } from '../bundle/pieces.js';
import type { MemoryServices } from '../pipeline-context.js';
import { readRecallSettings } from '../recall/recall-settings.js';
import type { ThreadMemory } from '../thread-memory.js';
import { type ChatRequest, readChatRequest } from './chat-request.js';
import { createConversationOpenings, findNews, type Opening, writeAside } from './conversation-openings.js';
import { fitToBudget, pickBundleTokenBudget } from './fit-to-budget.js';
import { createInjectionInspector } from './memory-inspection.js';
import { addAside, addPreface, writePreface } from './preface.js';
import { createStructuralDiagnostics } from './structural-diagnostics.js';

const DEFAULT_CLOUD_BUDGET = 12_000;
const DEFAULT_LOCAL_BUDGET = 3000;

type InjectorServices = MemoryServices &
  Pick<ThreadMemory, 'countTurn'> & { buildContextBundle: BuildContextBundle };

/** A question to a model. The path is that of the chat whose model answers. */
type ChatCall = Pick<Request, 'path' | 'body'>;

/** Adds what memory holds to a chat request. Without it, for whatever reason, the request goes on as it came. */
export function createMemoryInjector(services: InjectorServices) {
  const { debugLog, settingsManager, buildContextBundle, countTurn, clock } = services;
  const openings = createConversationOpenings(services);
  const persistStructuralDiagnostics = createStructuralDiagnostics(services);
  const inspectInjection = createInjectionInspector(services);

  const injectMemoryContext: RequestHandler = async (req, res, next) => {
    // inject is async, so even an error thrown before its first await arrives as a rejection that
    // orWithout can catch. next therefore runs in both cases.
    await orWithout(inject(req, res));
    next();
  };

  /** The same for what the application itself asks. The payload inspector goes on showing the latest chat. */
  async function tellMemories(call: ChatCall): Promise<void> {
    // With no conversation, nameConversation gives undefined: each such call begins anew and
    // leaves no opening behind for a later one.
    const request = { ...readChatRequest(call.body), conversation: undefined };
    await orWithout(addMemories(call, request, () => {}));
  }

  async function orWithout(adding: Promise<void>): Promise<void> {
    await adding.catch(() => debugLog('[Memory] a chat request goes on without memory'));
  }

  async function inject(req: Request, res: Response): Promise<void> {
    const request = readChatRequest(req.body);
    // An empty list is left alone entirely: no preface, no counted turn and no diagnostics.
    if (request.messages.length === 0) return;
    // The answer goes to a program outside, which could ask for what the user keeps from it.
    if (request.skipMemoryBundle || isExternalAgentRequest(req)) {
      debugLog('[Memory] the caller wants no memory');
      // The same reason is reported for both cases, so the diagnostics do not tell an external
      // agent from a caller that sent the flag.
      await persistStructuralDiagnostics(req, { skipped: true, reason: 'skipMemoryBundle' });
      return;
    }
    // Must stand before addMemories: the copy of the messages is then free of the preface, and the
    // turn counts even when memory could not be added.
    countWhenAnswered(res, request, isForLocalModel(req.path, request.model));
    await addMemories(req, request);
  }

  async function addMemories(req: ChatCall, request: ChatRequest, inspect = inspectInjection): Promise<void> {
    const { messages, projectId, threadId, heldTurns, turnIds } = request;
    const { workMode, userMessage, previousMessage } = request;
    const bundle = await buildContextBundle({
      projectId,
      threadId,
      reqPath: req.path,
      workMode,
      userMessage,
      previousMessage,
      heldTurns,
      turnIds,
      isLocal: isForLocalModel(req.path, request.model),
    });
    const unwanted = unwantedLayers(request);
    // Two separate filters, and a layer has to pass both: what this request does not want, and,
    // while the audience is outside, what is not in SHARED_LAYERS.
    const isOffered = (layer: LayerName) =>
      !unwanted.has(layer) && (!isOutside() || SHARED_LAYERS.has(layer));
    const offered = bundle.pieces.filter(({ layer }) => isOffered(layer));
    const inspection = { route: req.path, canvasHasKeystones: request.hasKeystones };
    if (offered.length === 0) {
      const messagesCount = messages.length;
      const reason = 'no pieces to inject';
      inspect({ ...inspection, skipped: true, reason, systemMessage: null, messagesCount }, []);
      return;
    }

    const budget = readBudget(req.path, request.model);
    const conversation = nameConversation(req, request);
    // Looked up only for a conversation that has a name and goes on. In other cases, or when
    // nothing is found, begin writes a new opening.
    const known =
      conversation && request.goesOn ? await openings.find(conversation, offered, heldTurns) : undefined;
    const opening = known || begin(offered, budget, projectId !== undefined);
    // Checked before keep, so an opening without pieces is not stored here. This happens, for
    // example, when the one piece offered has 10 tokens and the budget is 5.
    if (opening.pieces.length === 0) {
      debugLog('[Memory] no piece fits the token budget');
      return;
    }
    if (conversation && !known) await openings.keep(conversation, opening, heldTurns);
    // News gets the full budget again, not what the opening left of it: with 12,000 tokens, an
    // opening of 11,000 still allows up to 12,000 of news.
    const news = known ? fitToBudget(findNews(known, offered), budget) : [];
    const aside = known ? writeAside(known, news, clock.now()) : '';
    const pieces = [...opening.pieces, ...news];
    req.body.messages = addAside(addPreface(messages, opening.preface, known?.beganAtMs), aside);
    // Comes after the new messages are assigned, because the diagnostics take the request itself
    // and their summary lists the added system message too.
    await persistStructuralDiagnostics(req, reportPieces(pieces));
    inspect(
      {
        ...inspection,
        threadId: bundle.threadId,
        projectId: bundle.projectId,
        systemMessage: [opening.preface, aside].filter(Boolean).join('\n\n'),
        messagesCount: req.body.messages.length,
      },
      pieces,
    );
  }

  // The opening remembers the pieces as they were offered as well as those that fitted, since only
  // the latter were written into the preface.
  function begin(offered: BundlePiece[], budget: number, hasProject: boolean): Opening {
    const pieces = fitToBudget(offered, budget);
    return { preface: writePreface(pieces, { hasProject }), beganAtMs: clock.now(), offered, pieces };
  }

  /** Undefined where each request is told all anew: nothing is billed on this computer, where room is short. */
  function nameConversation(
    { path }: ChatCall,
    { conversation, projectId, model }: ChatRequest,
  ): string | undefined {
    if (!conversation || isOutside() || isForLocalModel(path, model)) return undefined;
    const { enabled } = readRecallSettings(settingsManager.getSettings().crossConversationMemory);
    // JSON keeps the parts apart, so that two different combinations cannot run together into one
    // name. Another project, or a switched recall setting, gives another name and thus a new
    // opening.
    return JSON.stringify([path, projectId, enabled, conversation]);
  }

  /** A turn that failed, or that the user broke off, does not count. */
  function countWhenAnswered(
    res: Response,
    { threadId, messages, graphId, projectId, turnIds }: ChatRequest,
    isLocal: boolean,
  ): void {
    if (!threadId) return;
    // Later stages change the list in place.
    const sentMessages = [...messages];
    // Node emits this once the whole response has been handed over; a connection cut before that
    // does not get here.
    res.on('finish', () => {
      if (res.statusCode < 400)
        void countTurn(threadId, sentMessages, { graphId, projectId, turnIds, isLocal });
    });
  }

  // The genus of the path decides alone, except for lumora, where the model has to be worked out
  // from the request and the settings.
  function isForLocalModel(reqPath: string, model: unknown): boolean {
    const genus = genusFromPath(reqPath);
    if (genus !== 'lumora') return genus === 'local';
    const { preferredModel, chatModel } = settingsManager.getSettings();
    // The assistant on the canvas is always the user's preferred model, whatever the request names.
    const named = reqPath.endsWith('/chat/stream') ? undefined : model;
    // The first one that is set decides: a preferred cloud model wins over a local chatModel when
    // the request names none.
    return isLocalModelId(named || preferredModel || chatModel);
  }

  function readBudget(reqPath: string, model: unknown): number {
    // No screen sets them, so what stands there was typed by hand.
    const { contextBundleTokenBudget, localContextBundleTokenBudget } = settingsManager.getSettings();
    // Number turns a typed "8000" into 8000. Text that is no number gives NaN, which falls back to
    // the default just as 0 and a missing value do.
    return pickBundleTokenBudget({
      reqPath,
      model,
      cloudBudget: Number(contextBundleTokenBudget) || DEFAULT_CLOUD_BUDGET,
      localBudget: Number(localContextBundleTokenBudget) || DEFAULT_LOCAL_BUDGET,
    });
  }

  return { injectMemoryContext, tellMemories };
}

/** They come from stores that tell programs outside only what is shared. */
const SHARED_LAYERS: ReadonlySet<LayerName> = new Set([
  'environment',
  'keystones',
  'partnerKeystones',
  'timelineHint',
  'crossProjectHint',
  'relevantMemories',
]);

/**
 * skipKeystones goes first because it removes more: the partners' keystones as well. A request
 * that already holds keystones loses only the user's own layer, which would otherwise be told
 * twice.
 */
function unwantedLayers({ hasKeystones, skipKeystones }: ChatRequest): ReadonlySet<LayerName> {
  if (skipKeystones) return new Set(['keystones', 'partnerKeystones']);
  return new Set(hasKeystones ? ['keystones'] : []);
}

/**
 * This goes into persisted diagnostics, so it carries names and sizes but no text of a piece.
 */
function reportPieces(pieces: BundlePiece[]) {
  return {
    piecesCount: pieces.length,
    injectedTokens: sumTokens(pieces),
    layers: pieces.map(({ layer, tokenEstimate }) => ({ name: layer, tokenEstimate })),
  };
}
