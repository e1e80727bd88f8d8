import { HELP_CATEGORIES } from '../../../../src/shared/help.js';
import { readNumber, readText, requireText } from './arguments.js';
import type { BuiltInTool } from './built-in-tool.js';
import { choice, describeParameters, number, text } from './parameters.js';

export const helpTools: BuiltInTool[] = [
  {
    name: 'kestrelbay_help_search',
    aliases: ['kestrelbay-help-search', 'help-search'],
    description:
      'Searches the help of this application: what its screens and features do, how to do something in it, what to try when something fails, and where data go. Answer questions about the application from what it finds.',
    parameters: describeParameters(
      {
        query: text("The user's question, or a few telling words of it"),
        limit: number('How many entries at most: 5 when left out, 20 at most'),
        category: choice(HELP_CATEGORIES, 'Only entries of this kind'),
      },
      ['query'],
    ),
    run: (args, { help }) =>
      help.searchHelp({
        query: requireText(args, 'query').trim(),
        limit: readNumber(args, 'limit'),
        category: readText(args, 'category'),
      }),
  },
];
