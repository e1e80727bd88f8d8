/*
 * Serves the user's ikigai over HTTP: reading it, having a model draw it, and editing it or
 * undoing a drawing. Drawings quote their sources in receipts, and those sources can be corrected
 * or deleted later, so the stored receipts are renewed whenever a keystone's words or a note go.
 * Documents are also passed through `describe` before they are sent. A set of forgotten labels,
 * shared by these paths, keeps a drawing that was under way from bringing a deleted note back.
 */
import { dirname } from 'node:path';
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { IkigaiAnswer, IkigaiDocument } from '#shared/profile/ikigai.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { readNotedText } from '../../utils/assistant/lumora-identity/forget-noted-in.js';
import { onOldWords } from '../../utils/knowledge/keystones/old-words.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { drawIkigai } from '../../utils/profile/ikigai/draw-ikigai.js';
import { createIkigaiStore } from '../../utils/profile/ikigai/ikigai-store.js';
import {
  changeReceipts,
  labelOf,
  type ReceiptChange,
  readKeystoneReceipts,
} from '../../utils/profile/ikigai/renew-receipts.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { editIkigai } from './edit-ikigai.js';

type IkigaiRoutesContext = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'clock'
  | 'debugLog'
  | 'errands'
  | 'getKeystoneBaseDir'
  | 'getModelForProvider'
  | 'memoryManager'
  | 'notebookManager'
  | 'resolvedPaths'
  | 'writeText'
>;

/** What Lumora has noted, and her timeline tells. */
const NOTE_TYPES = new Set(['self_note', 'reflection']);

export function createIkigaiRoutes(context: IkigaiRoutesContext) {
  const { clock = systemClock, errands, getKeystoneBaseDir, memoryManager, resolvedPaths } = context;
  // The store works in the profile's own folder, the one that holds the memories.
  const ikigai = createIkigaiStore({ profileRoot: dirname(resolvedPaths.memoryPath), clock });
  const services = { ...context, ikigai };
  const router = Router();

  /** What deleted notes had said. A drawing that was under way may still quote them. */
  const forgotten = new Set<string>();

  // The keystones are read afresh for each pass, and the returned function then judges one receipt
  // at a time. Undefined takes the receipt away, as for a timeline note whose label is in
  // `forgotten`.
  async function readReceiptChange(): Promise<ReceiptChange> {
    const renewKeystone = await readKeystoneReceipts(getKeystoneBaseDir());
    return (receipt) =>
      receipt.kind === 'timeline' && forgotten.has(receipt.label) ? undefined : renewKeystone(receipt);
  }

  /** Of earlier versions, drawings may still quote what was corrected or deleted. */
  const describe = async (doc: IkigaiDocument | null) =>
    doc && changeReceipts(doc, await readReceiptChange());

  const renewReceipts = async () => ikigai.changeAllReceipts(await readReceiptChange());
  onOldWords(getKeystoneBaseDir(), renewReceipts);
  // Labels go into `forgotten` before the renewal, which consults it. They are made with
  // `labelOf`, as receipts hold a label and not the note's full text. Deletions that touch no note
  // skip the renewal and its file work.
  memoryManager.onDeleted(async ({ lost = [] }) => {
    const notes = lost.filter(({ type }) => NOTE_TYPES.has(type));
    for (const { content } of notes) forgotten.add(labelOf(readNotedText(content)));
    if (notes.length > 0) await renewReceipts();
  });

  router.get(
    '/ikigai',
    onFailure({ error: 'Failed to read ikigai' }),
    async (_req, res) => void res.json({ doc: await describe(await ikigai.read()) } satisfies IkigaiAnswer),
  );

  router.post(
    '/ikigai/generate',
    onFailure({ error: 'Generation failed' }),
    errands.route('ikigai', async (req, { signal }) => {
      // A missing or empty provider means 'anthropic'; any other value must match the catalog, so
      // 'local' is refused before a model is asked.
      const wanted = recordOf(req.body).provider || 'anthropic';
      const provider = CLOUD_PROVIDERS.find((each) => each === wanted);
      if (!provider) throw new Refusal(400, `Unknown provider: ${wanted}`);
      const doc = await drawIkigai(withStop(services, signal), provider);
      // Minutes have passed since the model was told of them.
      await renewReceipts();
      // `doc` was returned before the renewal, so its receipts have to be changed once more for
      // the answer.
      return { success: true, doc: await describe(doc) } satisfies IkigaiAnswer;
    }),
  );

  router.post('/ikigai/update', onFailure({ error: 'Update failed' }), async (req, res) => {
    const edit = recordOf(req.body);
    // Undo swaps whole documents, which only the store can do; `editIkigai` sees just the current
    // one.
    if (edit.op === 'undo-drawing') {
      const doc = await ikigai.undoRedraw();
      if (!doc) throw new Refusal(404, 'There is no earlier drawing.');
      res.json({ success: true, doc: await describe(doc) } satisfies IkigaiAnswer);
      return;
    }
    // The edit is worked out inside the store's callback, on the document as stored at that
    // moment. A refusal thrown there ends the request before an edited document exists.
    const doc = await ikigai.edit((stored) => {
      if (!stored) throw new Refusal(404, 'No ikigai yet — generate one first.');
      return editIkigai(stored, edit);
    });
    res.json({ success: true, doc: await describe(doc) } satisfies IkigaiAnswer);
  });

  return router;
}
