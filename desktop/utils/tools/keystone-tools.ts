import type { JsonRecord } from '../../../src/shared/records.js';
import * as keystones from '../keystones/keystone-index.js';
import { readCount, readNumber, readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { choice, describeParameters, number, text } from './parameters.js';

const CATEGORIES = ['identity', 'preference', 'rule', 'glossary', 'objective', 'constraint'];
const category = choice(CATEGORIES, 'What kind of fact it is');

export const keystoneTools: BuiltInTool[] = [
  {
    name: 'keystone-propose',
    aliases: ['keystone.propose'],
    description:
      'Proposes a keystone, a short and lasting fact about the user. It counts once the user has approved it.',
    parameters: describeParameters(
      {
        content: text('The fact, in one sentence'),
        category,
        confidence: number('How sure you are, from 0 to 1'),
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
      status: choice(['approved', 'pending'], 'pending for proposals that wait; approved when left out'),
      category,
      maxResults: number('From 1 to 500; 100 when left out'),
    }),
    run: listKeystones,
  },
  {
    name: 'keystone-approve',
    aliases: ['keystone.approve'],
    description:
      'Approves a proposed keystone. Call it only after the user has agreed to this very keystone.',
    parameters: describeParameters(
      {
        id: text('The id of the proposal'),
        content: text('Other words for it, if the user wants them'),
        category,
      },
      ['id'],
    ),
    run: approveKeystone,
  },
];

async function proposeKeystone(args: JsonRecord, { getKeystoneBaseDir }: ToolCall) {
  const proposal = {
    content: requireText(args, 'content'),
    category: readText(args, 'category'),
    confidence: readNumber(args, 'confidence'),
  };
  const keystone = await keystones.updateIndex(getKeystoneBaseDir(), (index) =>
    keystones.upsertPending(index, proposal),
  );
  return keystone
    ? { success: true, keystone }
    : { success: false, message: 'This keystone is known already' };
}

async function listKeystones(args: JsonRecord, { getKeystoneBaseDir }: ToolCall) {
  const status = readText(args, 'status') === 'pending' ? 'pending' : 'approved';
  const wanted = readText(args, 'category')?.toLowerCase();
  const { [status]: all = [] } = await keystones.readIndex(getKeystoneBaseDir());
  const found = all
    .map(keystones.hydrateDefaults)
    .filter((keystone) => keystone.status !== 'superseded' && (!wanted || keystone.category === wanted));
  return {
    keystones: found
      .slice(0, readCount(args, 'maxResults', { fallback: 100, max: 500 }))
      .map(({ id, content, category, confidence, createdAt }) => ({
        id,
        content,
        category,
        confidence,
        createdAt,
      })),
    total: found.length,
  };
}

async function approveKeystone(args: JsonRecord, { getKeystoneBaseDir }: ToolCall) {
  const id = requireText(args, 'id');
  const keystone = await keystones.updateIndex(getKeystoneBaseDir(), (index) => {
    const proposal = index.pending?.find((each) => each.id === id);
    if (!proposal) throw new Error(`No keystone with the id ${id} waits for approval`);
    const content = readText(args, 'content');
    if (content) {
      Object.assign(proposal, {
        content: keystones.normalizeText(content),
        hash: keystones.hashText(content),
      });
    }
    proposal.category = readText(args, 'category')?.toLowerCase() ?? proposal.category;
    if (!keystones.moveToApproved(index, proposal)) throw new Error(`The keystone ${id} cannot be approved`);
    // The same words may have been approved before; the proposal itself is gone then.
    const approved = index.approved!.find(({ hash }) => hash === proposal.hash)!;
    if (approved.status === 'superseded') throw new Error('A later keystone has replaced this one');
    if (proposal.supersedes) {
      keystones.supersedeKeystone(index, { oldId: proposal.supersedes, newId: approved.id });
    }
    return approved;
  });
  return { success: true, keystone };
}
