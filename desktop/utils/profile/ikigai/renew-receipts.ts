/*
 * Brings the evidence in an ikigai document up to date, or drops it. `readKeystoneReceipts` reads
 * the keystone index once and answers a function that judges receipts by that snapshot;
 * `changeReceipts` applies such a function to the items and the center. They share one convention:
 * the same object back means unchanged, undefined means that the receipt goes.
 */
import type { Keystone } from '#shared/memory/keystones.js';
import { type IkigaiDocument, type IkigaiEvidence, LONGEST_LABEL } from '#shared/profile/ikigai.js';
import { cutText } from '#shared/texts/cut-text.js';
import { runAs } from '#store/privacy/audience.js';
import { isCurrent } from '../../knowledge/keystones/keystone.js';
import { readIndex } from '../../knowledge/keystones/keystone-index.js';
import { itemsOf, mapRegions, toRegions } from './ikigai-regions.js';

/** Answers what a receipt says now, or nothing when it is one no longer. */
export type ReceiptChange = (receipt: IkigaiEvidence) => IkigaiEvidence | undefined;

/**
 * Receipts are matched by comparing labels, so these have to be cut alike everywhere.
 */
export const labelOf = (text: string) => cutText(text, LONGEST_LABEL);

/** Answers the document itself where nothing changes. */
export function changeReceipts(document: IkigaiDocument, change: ReceiptChange): IkigaiDocument {
  let isChanged = false;
  const changeAll = (evidence: IkigaiEvidence[]) =>
    evidence.flatMap((receipt) => {
      const changed = change(receipt);
      // Compares identity, not content: an equal copy would mark the document as changed.
      isChanged ||= changed !== receipt;
      return changed ?? [];
    });
  const items = itemsOf(document);
  const changed = {
    ...document,
    ...toRegions(
      mapRegions((region) => items[region].map((item) => ({ ...item, evidence: changeAll(item.evidence) }))),
    ),
    center: { ...document.center, evidence: changeAll(document.center.evidence) },
  };
  return isChanged ? changed : document;
}

/** Has receipts tell what the user's keystones say today. Those of earlier versions know theirs by its words alone. */
export async function readKeystoneReceipts(baseDir: string): Promise<ReceiptChange> {
  const { approved = [] } = await runAs('user', () => readIndex(baseDir));
  const current = approved.filter(isCurrent);
  const byId = new Map<string | undefined, Keystone>(current.map((keystone) => [keystone.id, keystone]));
  // Where two current keystones share a label, the later one in the index wins.
  const byLabel = new Map(current.map((keystone) => [labelOf(keystone.content), keystone]));
  return (receipt) => {
    if (receipt.kind !== 'keystone') return receipt;
    const { keystoneId, label } = receipt;
    // A receipt with an id is never looked up by its words: if that keystone is no longer current,
    // the receipt goes.
    const keystone = keystoneId ? byId.get(keystoneId) : byLabel.get(label);
    if (!keystone) return undefined;
    // A receipt without an id is never the same, so it gains one here and is found by it next
    // time.
    const isSame = keystoneId && label === labelOf(keystone.content);
    return isSame ? receipt : { ...receipt, keystoneId: keystone.id, label: labelOf(keystone.content) };
  };
}
