/*
 * Confirms, edits, deletes and supersedes keystones in the index. Each route reads its body first,
 * then makes its change inside updateIndex, and records the change only once that has succeeded. A
 * keystone that is not found is refused from within the change, so nothing is recorded for it.
 */
import { Router } from 'express';
import { isBlank } from '#shared/texts/is-blank.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isSensitive } from '#store/privacy/marked-record.js';
import {
  confirmKeystone,
  hashText,
  removeFromApproved,
  supersedeKeystone,
  updateIndex,
} from '../../utils/knowledge/keystones/keystone-index.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type KeystoneRoutesContext, readSelector, requireText } from './keystone-requests.js';

const SENSITIVITIES = ['low', 'medium', 'high'];

export function createApprovedKeystoneRoutes({ getKeystoneBaseDir, recordChange }: KeystoneRoutesContext) {
  const router = Router();

  router.post('/keystone2/confirm', async (req, res) => {
    const id = requireText(req, 'id');
    const confirmed = await updateIndex(
      getKeystoneBaseDir(),
      (index) => confirmKeystone(index, id, req.kestrelbayActor) ?? refuse('Approved keystone not found'),
    );
    recordChange('keystones', 'Confirmed keystone (check-in)');
    res.json({ success: true, confirmed });
  });

  router.post('/keystone2/edit', async (req, res) => {
    const id = requireText(req, 'id');
    // "high" keeps a keystone from the assistants that ask from outside, so that only the user may change it.
    const sensitivity = req.kestrelbayActor ? '' : textOf(recordOf(req.body).sensitivity);
    // Any other word would count as "low", and tell other programs of it.
    if (sensitivity && !SENSITIVITIES.includes(sensitivity)) {
      throw new Refusal(400, `sensitivity must be one of: ${SENSITIVITIES.join(', ')}`);
    }
    // A new sensitivity may come alone, and then content is false and both it and the hash stay as
    // they were. Without one, words are required: { id: 'x' } is refused with "content required".
    const isAboutWords = !sensitivity || recordOf(req.body).content !== undefined;
    const content = isAboutWords && requireText(req, 'content').trim();
    const updated = await updateIndex(getKeystoneBaseDir(), ({ pending = [], approved = [] }) => {
      // Proposals can be edited too, and they are searched first.
      const keystone = [...pending, ...approved].find((each) => each.id === id);
      if (!keystone) return refuse('Keystone not found');
      // The keystone is changed in place, inside the index being updated. Hash and content change
      // together, because keystones are also looked up by their hash.
      return Object.assign(keystone, {
        ...(content && { content, hash: hashText(content) }),
        ...(sensitivity && { sensitivity }),
        // Who shares it shares it whatever it comes from.
        ...(sensitivity && !isSensitive(sensitivity) && { madeFrom: undefined }),
      });
    });
    recordChange('keystones', 'Edited keystone');
    res.json({ success: true, updated });
  });

  router.post('/keystone2/deleteApproved', async (req, res) => {
    const deleteAllDuplicates = Boolean(recordOf(req.body).deleteAllDuplicates);
    // There is no refusal here: what removeFromApproved returns goes into the answer, and the
    // change is recorded either way.
    const removed = await updateIndex(getKeystoneBaseDir(), (index) =>
      removeFromApproved(index, { ...readSelector(req), deleteAllDuplicates }),
    );
    recordChange('keystones', 'Deleted approved keystone');
    res.json({ success: true, removed });
  });

  router.post('/keystone2/supersede', async (req, res) => {
    const oldId = requireText(req, 'oldId', 'oldId is required');
    const { newId, newContent, newCategory } = recordOf(req.body);
    const successor = { newId: textOf(newId).trim(), newContent: textOf(newContent).trim() };
    // Either one is enough. The content is tested with isBlank because trim leaves some invisible
    // characters, such as U+2060, in place.
    if (!successor.newId && isBlank(successor.newContent)) {
      throw new Refusal(400, 'newId or newContent is required');
    }
    const { scope, projectId } = readSelector(req);
    // A missing old keystone ends in 404, and so does naming the same keystone as old and new.
    const result = await updateIndex(
      getKeystoneBaseDir(),
      (index) =>
        supersedeKeystone(index, {
          oldId,
          ...successor,
          newCategory: textOf(newCategory),
          scope,
          projectId,
        }) ?? refuse('old keystone not found in approved list'),
    );
    recordChange('keystones', 'Superseded keystone');
    res.json({ success: true, superseded: result.old, replacement: result.new });
  });

  return router;
}

/** Thrown inside a change, it leaves the file untouched. */
function refuse(message: string): never {
  throw new Refusal(404, message);
}
