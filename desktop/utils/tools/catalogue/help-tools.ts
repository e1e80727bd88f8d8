import { HELP_CATEGORIES } from '#shared/lumora/help.js';
import { readNumber, readText, requireText } from './arguments.js';
import type { BuiltInTool } from './built-in-tool.js';
import { choice, describeParameters, number, text } from './parameters.js';

export const helpTools: BuiltInTool[] = [
  {
    name: 'kestrelbay_help_search',
    aliases: ['kestrelbay-help-search', 'help-search'],
    description:
      'Searches the help of this application: screens, how to do something, what to try when it fails, where data go. Answer questions about the application from it.',
    parameters: describeParameters(
      {
        query: text(),
        limit: number(),
        category: choice(HELP_CATEGORIES),
      },
      ['query'],
    ),
    needsYes: false,
    run: (args, { help }) =>
      help.searchHelp({
        query: requireText(args, 'query').trim(),
        limit: readNumber(args, 'limit'),
        category: readText(args, 'category'),
      }),
  },
];
