import { KEYSTONE_CATEGORIES } from '#shared/memory/keystones.js';
import { type JsonRecord, listOf } from '#shared/values/unknown-values.js';
import { keystoneMark } from '#store/privacy/marked-record.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { findApprovedTwin } from '../../knowledge/keystones/change-keystones.js';
import * as keystones from '../../knowledge/keystones/keystone-index.js';
import { readCount, readFlag, readNumber, readText, requireText } from './arguments.js';
import { type BuiltInTool, findOrigins, type ToolCall } from './built-in-tool.js';
import { choice, describeParameters, flag, number, text } from './parameters.js';

const category = choice(KEYSTONE_CATEGORIES);

export const keystoneTools: BuiltInTool[] = [
  {
    name: 'keystone-propose',
    aliases: ['keystone.propose'],
    description:
      'Proposes a keystone, a short and lasting fact about the user, which counts once they approve it.',
    parameters: describeParameters(
      {
        content: text(),
        category,
        confidence: number('From 0 to 1'),
      },
      ['content'],
    ),
    needsYes: false,
    run: proposeKeystone,
  },
  {
    name: 'keystone-list',
    aliases: ['keystone.list'],
    description: 'Lists the keystones: short and lasting facts about the user.',
    parameters: describeParameters({
      status: choice(['approved', 'pending']),
      category,
      maxResults: number(),
    }),
    needsYes: false,
    run: listKeystones,
  },
  {
    name: 'keystone-approve',
    aliases: ['keystone.approve'],
    description:
      'Has the user approve a proposed keystone, in a question that the window shows them with its words. Call it only when they want that.',
    parameters: describeParameters(
      {
        id: text(),
        content: text('Other words for it'),
        category,
        keepBoth: flag('The one that it replaces still holds'),
        isReplacing: flag('The one that it may replace holds no longer'),
      },
      ['id'],
    ),
    async hasWork({ getKeystoneBaseDir }) {
      return listOf((await keystones.readIndex(getKeystoneBaseDir())).pending).length > 0;
    },
    needsYes: askToApprove,
    run: approveKeystone,
  },
];

async function proposeKeystone(args: JsonRecord, services: ToolCall) {
  const content = requireText(args, 'content');
  const keystone = await services.proposeKeystone({
    content,
    category: readText(args, 'category'),
    confidence: readNumber(args, 'confidence'),
    madeFrom: await findOrigins(services, content),
    sourceIds: services.conversationId ? [services.conversationId] : [],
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
    keystones: found.slice(0, readCount(args, 'maxResults', { fallback: 100, max: 500 })).map((keystone) => {
      const { id, content, category, confidence, createdAt, readFrom, supersedes, mayReplace } = keystone;
      const findOther = (otherId?: string | null) =>
        index.approved?.find((each) => status === 'pending' && each.id === otherId);
      const [replaced, similar] = [findOther(supersedes), findOther(mayReplace)];
      return keepMarks(
        // Left out of the answer where there is none.
        {
          ...{ id, content, category, confidence, createdAt, readFrom },
          ...{ replaces: replaced?.content, mayReplace: similar?.content },
        },
        { madeFrom: [keystoneMark(id)] },
        ...[keystone, replaced ?? {}, similar ?? {}],
      );
    }),
    total: found.length,
  };
}

async function askToApprove(args: JsonRecord, { getKeystoneBaseDir }: ToolCall) {
  const { pending, approved } = await keystones.readIndex(getKeystoneBaseDir());
  const proposal = pending?.find(({ id }) => id === args.id);
  if (!proposal) return null;
  const replacedId = proposal.supersedes || (readFlag(args, 'isReplacing') && proposal.mayReplace);
  const replaced = approved?.find(({ id }) => id === replacedId && !readFlag(args, 'keepBoth'));
  return {
    title: 'Remember this in every conversation?',
    message: [
      `“${readText(args, 'content') ?? proposal.content}”`,
      ...(replaced ? [`It takes the place of “${replaced.content}”`] : []),
      ...(proposal.readFrom
        ? [`It was proposed after reading what others have written: ${proposal.readFrom.join(', ')}`]
        : []),
    ].join('\n\n'),
    confirmLabel: 'Remember it',
  };
}

async function approveKeystone(args: JsonRecord, { getKeystoneBaseDir, recordChange }: ToolCall) {
  const id = requireText(args, 'id');
  const keystone = await keystones.updateIndex(getKeystoneBaseDir(), (index) => {
    const proposal = index.pending?.find((each) => each.id === id);
    if (!proposal) throw new Error(`No keystone with the id ${id} waits for approval`);
    proposal.category = readText(args, 'category')?.toLowerCase() ?? proposal.category;
    const content = readText(args, 'content');
    const hash = content && keystones.hashText(content);
    if (content && hash !== keystones.hashText(proposal.content)) {
      Object.assign(proposal, { content: keystones.normalizeText(content), hash });
    }
    const options = { keepBoth: readFlag(args, 'keepBoth'), isReplacing: readFlag(args, 'isReplacing') };
    if (!keystones.approveProposal(index, proposal, options)) {
      throw new Error(`The keystone ${id} cannot be approved`);
    }
    // The same words may have been approved before; the proposal itself is gone then.
    return findApprovedTwin(index, proposal) ?? proposal;
  });
  recordChange('keystones', 'Approved keystone');
  return { success: true, keystone };
}
