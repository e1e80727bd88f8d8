import type { RouteContext } from '#desktop/server/route-context.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { InterestRefusal } from '../../../profile/interests/interests.js';
import { describeParameters, text } from '../../../tools/catalogue/parameters.js';
import { askToRewrite } from '../../../tools/consent/ask-to-rewrite.js';
import { readText, requireText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily } from '../tool-types.js';

const id = text('The id of the interest, from `list_interests`');
const description = text('What about it matters to the user');

/** The assistant keeps the list of topics that the user follows. */
export function createInterestTools({ interests }: Pick<RouteContext, 'interests'>): ToolFamily {
  async function addInterest(args: JsonRecord) {
    const title = requireText(args, 'title');
    const fields = { title, description: readText(args, 'description'), source: 'lumora-proposed' };
    const item = await interests
      .add(fields)
      .catch(tellModel({ 'title-taken': `An active interest with title "${title}" already exists.` }));
    return { item };
  }

  async function updateInterest(args: JsonRecord) {
    const id = requireText(args, 'id');
    const item = await interests.edit(id, args).catch(
      tellModel({
        'not-found': `Interest not found: ${id}`,
        'title-taken': `Another active interest already has title "${readText(args, 'title')}".`,
      }),
    );
    return { item };
  }

  async function askToUpdate(args: JsonRecord) {
    const id = readText(args, 'id');
    const known = (await interests.list({ includeArchived: true })).find((item) => item.id === id);
    return askToRewrite(`what “${known?.title}” means to you`, [
      { before: known?.description, after: args.description },
    ]);
  }

  async function archiveInterest(args: JsonRecord) {
    const id = requireText(args, 'id');
    const item = await interests
      .setArchived(id, true)
      .catch(tellModel({ 'not-found': `Interest not found: ${id}` }));
    return { item };
  }

  return {
    view: 'interests',
    place: 'the Interests view',
    tools: [
      {
        name: 'add_interest',
        description:
          'Adds a topic to the interests that the user follows: when they ask for it, or when a lasting interest shows in what they say. No two active interests have the same title.',
        parameters: describeParameters(
          { title: text('The topic in 2 to 6 words, not a sentence'), description },
          ['title'],
        ),
        needsYes: false,
        run: addInterest,
      },
      {
        name: 'update_interest',
        description: 'Changes the title or the description of an interest.',
        parameters: describeParameters(
          { id, title: text('The new title, which no other active interest has'), description },
          ['id'],
        ),
        needsYes: askToUpdate,
        run: updateInterest,
      },
      {
        name: 'archive_interest',
        description:
          'Archives an interest that the user no longer follows. It leaves the list and is kept; the user can bring it back on this screen.',
        parameters: describeParameters({ id }, ['id']),
        needsYes: false,
        run: archiveInterest,
      },
      {
        name: 'mine_interests',
        description:
          "Has a model propose 5 to 15 interests from the user's keystones and profile. It adds none: the user chooses, then call `add_interest` for each. It takes 5 to 15 seconds, so call it only when the user asks for it.",
        parameters: describeParameters({}),
        needsYes: false,
        run: () => interests.mine(),
      },
    ],
  };
}

/** The list refuses in words for a screen, which shows the interest in question. A model has to be told which it was. */
function tellModel(words: Partial<Record<InterestRefusal['reason'], string>>) {
  return (error: unknown): never => {
    throw error instanceof InterestRefusal ? new ToolError(words[error.reason] ?? error.message) : error;
  };
}
