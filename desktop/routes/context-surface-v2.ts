import { Router } from 'express';
import { textOf } from '../../src/shared/records.js';
import type { RouteContext } from '../server/route-context.js';
import { Refusal } from '../utils/http/refusal.js';
import { readTellableKeystones } from '../utils/keystones/tellable-keystones.js';
import { getPartnerProfileId, resolveActiveProfileId } from '../utils/profiles/partnerships.js';
import { scanKeystones, searchMemories } from '../utils/relevant-context/memory-part.js';
import { searchDecisions, searchNotebook } from '../utils/relevant-context/notebook-part.js';

type ContextSurfaceContext = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'debugLog'
  | 'getKeystoneBaseDir'
  | 'keystoneIndexUtils'
  | 'memoryManager'
  | 'notebookManager'
  | 'settingsManager'
>;

const DEFAULT_MAX = 10;
const HIGHEST_MAX = 30;
const MAX_OTHERS = 5;

/** Tells an agent that takes up a topic, a file or an error message what is known about it. */
export function createContextSurfaceV2Routes(context: ContextSurfaceContext) {
  const { debugLog, getKeystoneBaseDir, memoryManager, notebookManager, settingsManager } = context;

  /** A source that fails costs only its own part of the answer. */
  function orElse<T>(part: Promise<T>, fallback: T): Promise<T> {
    return part.catch(() => {
      debugLog('[relevant-context] a source could not be read');
      return fallback;
    });
  }

  return Router().get('/context-relevant', async (req, res) => {
    const query = textOf(req.query.query).trim();
    if (!query) throw new Refusal(400, 'Missing query parameter');
    const asked = Number.parseInt(textOf(req.query.max), 10);
    const max = asked > 0 ? Math.min(asked, HIGHEST_MAX) : DEFAULT_MAX;
    const profileId = resolveActiveProfileId(req, context);
    const partnerId = getPartnerProfileId(settingsManager, profileId, 'decisions');

    const { tellable, withheld } = await orElse(readTellableKeystones(context, getKeystoneBaseDir()), {
      tellable: [],
      withheld: [],
      pendingCount: 0,
    });
    const [memory, notebook, partnerDecisions] = await Promise.all([
      searchMemories({ memoryManager, debugLog, query, max, withheld }),
      orElse(searchNotebook(notebookManager, profileId, query), {
        distilledTopics: [],
        relatedPages: [],
        decisions: [],
      }),
      partnerId ? orElse(searchDecisions(notebookManager, partnerId, query), []) : [],
    ]);

    const decisions = [...memory.decisions, ...notebook.decisions, ...partnerDecisions];
    const gotchas = [...memory.gotchas, ...scanKeystones(tellable, query, memory.isSeen)];
    const { relatedPages, distilledTopics } = notebook;
    const found = [memory.memories, decisions, gotchas, relatedPages, distilledTopics];
    res.json({
      memories: memory.memories.slice(0, max),
      decisions: decisions.slice(0, MAX_OTHERS),
      gotchas: gotchas.slice(0, MAX_OTHERS),
      relatedPages,
      distilledTopics,
      meta: {
        queryExpansions: memory.variants,
        resultCount: found.reduce((count, items) => count + items.length, 0),
      },
    });
  });
}
