import { KEYSTONE_CATEGORIES } from '../../../../src/shared/keystones.js';
import { type JsonRecord, listOf } from '../../../../src/shared/unknown-values.js';
import { findApprovedTwin } from '../../knowledge/keystones/change-keystones.js';
import * as keystones from '../../knowledge/keystones/keystone-index.js';
import { readCount, readFlag, readNumber, readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { choice, describeParameters, flag, number, text } from './parameters.js';

const NOT_AGREED =
  'It waits, since the user has not answered to it in these words. Tell them what it says; after their next message it can be approved.';

const category = choice(KEYSTONE_CATEGORIES);

export const keystoneTools: BuiltInTool[] = [
  {
    name: 'keystone-propose',
    aliases: ['keystone.propose'],
    description:
      'Proposes a keystone, a short and lasting fact about the user. It counts once the user has approved it.',
    parameters: describeParameters(
      {
        content: text('One sentence'),
        category,
        confidence: number('From 0 to 1'),
      },
      ['content'],
    ),
    run: proposeKeystone,
  },
  {
    name: 'keystone-list',
    aliases: ['keystone.list'],
    description: 'Lists the keystones: short and lasting facts about the user.',
    parameters: describeParameters({
      status: choice(['approved', 'pending']),
      category,
      maxResults: number('Up to 500'),
    }),
    run: listKeystones,
  },
  {
    name: 'keystone-approve',
    aliases: ['keystone.approve'],
    description:
      'Approves a proposed keystone. Call it only after the user has agreed to this very keystone, and to giving up the one that it replaces.',
    parameters: describeParameters(
      {
        id: text(),
        content: text('Other words for it, once the user has agreed to them'),
        category,
        keepBoth: flag('The one that it would replace still holds'),
      },
      ['id'],
    ),
    async hasWork({ getKeystoneBaseDir }) {
      return listOf((await keystones.readIndex(getKeystoneBaseDir())).pending).length > 0;
    },
    run: approveKeystone,
  },
];

async function proposeKeystone(args: JsonRecord, services: ToolCall) {
  const keystone = await services.proposeKeystone({
    content: requireText(args, 'content'),
    category: readText(args, 'category'),
    confidence: readNumber(args, 'confidence'),
  });
  if (keystone) services.recordChange('keystones', 'Proposed keystone');
  return keystone
    ? { success: true, keystone }
    : { success: false, message: 'This keystone is known already, or the user declined it lately' };
}

async function listKeystones(args: JsonRecord, { getKeystoneBaseDir }: ToolCall) {
  const status = readText(args, 'status') === 'pending' ? 'pending' : 'approved';
  const wanted = readText(args, 'category')?.toLowerCase();
  const index = await keystones.readIndex(getKeystoneBaseDir());
  const found = (index[status] ?? [])
    .map(keystones.hydrateDefaults)
    .filter((keystone) => keystone.status !== 'superseded' && (!wanted || keystone.category === wanted));
  return {
    keystones: found
      .slice(0, readCount(args, 'maxResults', { fallback: 100, max: 500 }))
      .map(({ id, content, category, confidence, createdAt, supersedes }) => ({
        id,
        content,
        category,
        confidence,
        createdAt,
        // Left out of the answer where there is none.
        replaces: index.approved?.find((each) => status === 'pending' && each.id === supersedes)?.content,
      })),
    total: found.length,
  };
}

/**
 * A keystone goes into every later conversation, so a model can't approve what only it has read: neither a proposal that
 * came after the user's message, nor words of its own for an older one.
 */
async function approveKeystone(
  args: JsonRecord,
  { getKeystoneBaseDir, recordChange, userSpokeAtMs }: ToolCall,
) {
  const id = requireText(args, 'id');
  const keystone = await keystones.updateIndex(getKeystoneBaseDir(), (index) => {
    const proposal = index.pending?.find((each) => each.id === id);
    if (!proposal) throw new Error(`No keystone with the id ${id} waits for approval`);
    proposal.category = readText(args, 'category')?.toLowerCase() ?? proposal.category;
    const content = readText(args, 'content');
    const hash = content && keystones.hashText(content);
    if (content && hash !== keystones.hashText(proposal.content)) {
      const createdAt = new Date().toISOString();
      Object.assign(proposal, { content: keystones.normalizeText(content), hash, createdAt });
    }
    const canBeAgreed =
      userSpokeAtMs !== undefined && !(Date.parse(proposal.createdAt ?? '') >= userSpokeAtMs);
    if (!canBeAgreed) return null;
    const keepBoth = readFlag(args, 'keepBoth');
    if (!keystones.approveProposal(index, proposal, { keepBoth })) {
      throw new Error(`The keystone ${id} cannot be approved`);
    }
    // The same words may have been approved before; the proposal itself is gone then.
    return findApprovedTwin(index, proposal) ?? proposal;
  });
  if (!keystone) return { success: false, message: NOT_AGREED };
  recordChange('keystones', 'Approved keystone');
  return { success: true, keystone };
}
