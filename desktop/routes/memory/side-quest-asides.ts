/*
 * Takes an aside by POST, brings its loose JSON into a fixed shape, and stores it first in a file
 * next to the memory folder, then as a memory. The file decides the outcome: if its update fails,
 * the request fails and no memory is added, whereas a failure to add the memory is only logged.
 */
import { dirname } from 'node:path';
import { Router } from 'express';
import { MAX_ASIDES } from '#shared/lumora/lumora-identity.js';
import type { SideQuestAside } from '#shared/lumora/side-quest-asides.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { reflectionMemory } from '#store/upgrades/backfill-notes.js';
import { openAsides } from '../../utils/assistant/lumora-identity/identity-notes.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';

type AsideContext = Pick<MemoryRoutesContext, 'debugLog' | 'memoryManager' | 'resolvedPaths'>;

/** Keeps the latest asides in a file, from which the assistant's identity is drawn, and all of them as memories. */
export function createSideQuestAsideRoute({ debugLog, memoryManager, resolvedPaths }: AsideContext) {
  const router = Router();

  router.post('/side-quest-asides', async (req, res) => {
    const entry = readAside(recordOf(req.body));
    // A missing aside and one that is not text have both become empty text by now.
    if (!entry.aside) throw new Refusal(400, 'Missing aside text');
    if (!resolvedPaths.memoryPath) throw new Refusal(500, 'Profile root not resolved');
    // The model knew the keystones where the user wanted it so.
    const madeFrom = await memoryManager.findRepeatedKeystones({ question: '', answer: entry.aside });
    // The new aside goes in front, so the cut drops the earliest arrivals, whatever their
    // timestamps say. Only the file gets madeFrom; the memory is made from the plain entry.
    const { length: count } = await openAsides(dirname(resolvedPaths.memoryPath)).update((asides) =>
      [{ ...entry, madeFrom }, ...asides].slice(0, MAX_ASIDES),
    );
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
  projectId,
  timestamp,
  genus,
  includeLayer1,
  authorModel,
}: JsonRecord): SideQuestAside {
  // Empty text gives an invalid date, so a missing time ends like an unreadable one: as the
  // current time.
  const givenTime = new Date(textOf(timestamp));
  return {
    aside: textOf(aside),
    nodeId: textOf(nodeId) || null,
    ...(textOf(projectId) && { projectId: textOf(projectId) }),
    timestamp: (Number.isNaN(givenTime.getTime()) ? new Date() : givenTime).toISOString(),
    genus: textOf(genus) || null,
    includeLayer1: Boolean(includeLayer1),
    authorModel: textOf(authorModel) || null,
  };
}
