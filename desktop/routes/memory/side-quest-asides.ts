import { dirname, join, resolve } from 'node:path';
import { Router } from 'express';
import { readIfPresent } from '../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../src/backend/base/files/write-atomic.js';
import { reflectionMemory } from '../../../src/backend/common/backfill-notes.js';
import { type JsonRecord, recordOf, textOf } from '../../../src/shared/records.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';

const MAX_ASIDES = 100;

/** A margin note that a model wrote on a conversation. */
type SideQuestAside = {
  aside: string;
  nodeId: string | null;
  timestamp: string;
  genus: string | null;
  /** Written with the user's keystones at hand. */
  includeLayer1: boolean;
  authorModel: string | null;
};

type AsideContext = Pick<MemoryRoutesContext, 'debugLog' | 'memoryManager' | 'resolvedPaths'>;

/** Keeps the latest asides in a file, from which the assistant's identity is drawn, and all of them as memories. */
export function createSideQuestAsideRoute({ debugLog, memoryManager, resolvedPaths }: AsideContext) {
  const router = Router();

  router.post('/side-quest-asides', async (req, res) => {
    const entry = readAside(recordOf(req.body));
    if (!entry.aside) {
      res.status(400).json({ error: 'Missing aside text' });
      return;
    }
    if (!resolvedPaths.memoryPath) {
      res.status(500).json({ error: 'Profile root not resolved' });
      return;
    }
    const count = await storeAside(join(dirname(resolvedPaths.memoryPath), 'side-quest-asides.json'), entry);
    await memoryManager
      .addMemory(reflectionMemory(entry))
      .catch(() => debugLog('[Memory] aside not stored as a memory'));
    res.json({ ok: true, count });
  });

  return router;
}

function readAside({
  aside,
  nodeId,
  timestamp,
  genus,
  includeLayer1,
  authorModel,
}: JsonRecord): SideQuestAside {
  const givenTime = new Date(textOf(timestamp));
  return {
    aside: textOf(aside),
    nodeId: textOf(nodeId) || null,
    timestamp: (Number.isNaN(givenTime.getTime()) ? new Date() : givenTime).toISOString(),
    genus: textOf(genus) || null,
    includeLayer1: Boolean(includeLayer1),
    authorModel: textOf(authorModel) || null,
  };
}

/** Answers how many asides the file holds now. A damaged file fails the request and stays as it is. */
function storeAside(path: string, entry: SideQuestAside): Promise<number> {
  return fileQueue.run(resolve(path), async () => {
    const asides = [entry, ...(await readAsides(path))].slice(0, MAX_ASIDES);
    await writeFileAtomic(path, JSON.stringify(asides, null, 2));
    return asides.length;
  });
}

async function readAsides(path: string): Promise<unknown[]> {
  const asides: unknown = JSON.parse((await readIfPresent(path)) ?? '[]');
  if (!Array.isArray(asides)) throw new Error('side-quest-asides.json holds no list');
  return asides;
}
