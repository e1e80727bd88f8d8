import { type Request, Router } from 'express';
import type { BuildContextBundle } from './bundle/build-bundle.js';
import type { MemoryServices } from './pipeline-context.js';
import type { ThreadMemory } from './thread-memory.js';

type ObservabilityServices = Pick<MemoryServices, 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'clock'> &
  Pick<ThreadMemory, 'threadBriefs' | 'threadLastActivity'> & { buildContextBundle: BuildContextBundle };

/** Shows what a thread would receive from memory. For a look by hand and for tools; no screen asks for it. */
export function createObservabilityRouter(services: ObservabilityServices): Router {
  const { keystoneIndexUtils, getKeystoneBaseDir, clock, buildContextBundle } = services;
  const { threadBriefs, threadLastActivity } = services;
  const router = Router();

  router.get('/memory/context-bundle', async (req, res) => {
    const projectId = readQuery(req, 'projectId');
    const threadId = readQuery(req, 'threadId');
    const statuses = await readKeystoneStatuses();
    res.json({
      bundle: await buildContextBundle({ projectId, threadId }),
      staleKeystoneCount: statuses.filter((status) => status === 'stale').length,
      supersededKeystoneCount: statuses.filter((status) => status === 'superseded').length,
      threadBriefStatus: describeBrief(threadId),
      threadActivityStatus: describeActivity(threadId),
      activeThreads: [...threadBriefs.keys()],
      trackedThreads: [...threadLastActivity.keys()],
    });
  });

  async function readKeystoneStatuses(): Promise<string[]> {
    try {
      const { approved = [] } = (await keystoneIndexUtils?.readIndex(getKeystoneBaseDir())) ?? {};
      return approved.flatMap((keystone) => keystoneIndexUtils?.hydrateDefaults(keystone).status ?? []);
    } catch {
      // The rest of the answer is worth having without these counts.
      return [];
    }
  }

  function describeBrief(threadId = '') {
    const entry = threadBriefs.get(threadId);
    if (!entry) return null;
    const { brief, turnsSinceUpdate, lastUpdated, isGenerating } = entry;
    return {
      hasBrief: brief !== '',
      briefLength: brief.length,
      turnsSinceUpdate,
      lastUpdated: new Date(lastUpdated).toISOString(),
      isGenerating,
    };
  }

  function describeActivity(threadId = '') {
    const entry = threadLastActivity.get(threadId);
    if (!entry) return null;
    const { lastActivityAt, lastMessages, archived } = entry;
    return {
      lastActivityAt: new Date(lastActivityAt).toISOString(),
      idleMs: clock.now() - lastActivityAt,
      archived,
      messageCount: lastMessages.length,
    };
  }

  return router;
}

function readQuery({ query }: Request, name: string): string | undefined {
  const value = query[name];
  return typeof value === 'string' && value ? value : undefined;
}
