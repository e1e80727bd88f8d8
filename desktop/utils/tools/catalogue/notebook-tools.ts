import type { NotebookDomain } from '#shared/notebook/notebook.js';
import { cutTextStart } from '#shared/texts/cut-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { cutSnippet } from '../../../memory/recall/snippet.js';
import type {
  NotebookManager,
  NotebookPage,
  NotebookPageMeta,
} from '../../knowledge/notebook/notebook-types.js';
import { toPageText } from '../../knowledge/notebook/page-text.js';
import { toToldLine } from '../../knowledge/notebook/plain-line.js';
import { readCount, readFlag, readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall, ToolServices } from './built-in-tool.js';
import { clipText } from './memory/clip-text.js';
import { describeParameters, flag, number, text } from './parameters.js';

const MAX_TEXT_LENGTH = 50_000;

type Notebook = { notebookManager: Pick<NotebookManager, 'getPage'>; activeProfileId?: string };

export const readPageTool: BuiltInTool = {
  name: 'read-notebook-page',
  description:
    "Reads one page of the user's notebook: its text, or with `asHtml` what is stored, which you need to know before you edit it.",
  parameters: describeParameters(
    {
      pageId: text('From a list, a search or the view context'),
      asHtml: flag(),
      start: number('In a clipped page, the letters to pass over'),
    },
    ['pageId'],
  ),
  hasWork: hasPages,
  source: 'the notebook',
  needsYes: false,
  run: async (args, call) => describePage(await findPage(args, call), args),
};

export const notebookTools: BuiltInTool[] = [
  {
    name: 'list-notebook-pages',
    description:
      "Lists pages of the user's notebook, those changed last first; without a domain, its domains (folders) too.",
    parameters: describeParameters({
      domain: text(),
      subdomain: text(),
      limit: number(),
    }),
    needsYes: false,
    run: listPages,
  },
  readPageTool,
  {
    name: 'search-notebook-pages',
    description: "Finds pages of the user's notebook by their words, those first that hold the very text.",
    parameters: describeParameters(
      {
        query: text('In plain words'),
        limit: number(),
      },
      ['query'],
    ),
    hasWork: hasPages,
    needsYes: false,
    run: searchPages,
  },
];

export async function findPage(
  args: JsonRecord,
  { notebookManager, activeProfileId = '' }: Notebook,
): Promise<NotebookPage> {
  const pageId = requireText(args, 'pageId');
  const page = await notebookManager.getPage(activeProfileId, pageId);
  if (!page) throw new Error(`Page not found: ${pageId}`);
  return page;
}

async function hasPages({ notebookManager, activeProfileId }: ToolServices): Promise<boolean> {
  return (await notebookManager.readPages(activeProfileId)).size > 0;
}

/** `clipped` tells the model that there is more. */
export async function describePage(page: NotebookPage, args: JsonRecord) {
  const content = readFlag(args, 'asHtml') ? page.content : await toPageText(page.content);
  const start = readCount(args, 'start', { fallback: 0, min: 0, max: content.length });
  return {
    ...describeMeta(page),
    ...clipText(cutTextStart(content, content.length - start), MAX_TEXT_LENGTH),
  };
}

async function listPages(args: JsonRecord, call: ToolCall) {
  const { notebookManager, activeProfileId } = call;
  const domain = readText(args, 'domain');
  const pages = await notebookManager.listPages(activeProfileId, domain, readText(args, 'subdomain'));
  const domains = domain ? [] : await notebookManager.listDomains(activeProfileId);
  return {
    ...(!domain && { domains: domains.map(describeDomain) }),
    pages: pages.slice(0, readCount(args, 'limit', { fallback: 50, max: 200 })).map(describeMeta),
    total: pages.length,
  };
}

async function searchPages(args: JsonRecord, call: ToolCall) {
  const { notebookManager, activeProfileId } = call;
  const query = requireText(args, 'query');
  const limit = readCount(args, 'limit', { fallback: 10, max: 50 });
  const found = await notebookManager.findPages(activeProfileId, query);
  const pages = await Promise.all(
    // One that cannot be read is named all the same.
    found.slice(0, limit).map(async (page) => {
      const content = await notebookManager.getPage(activeProfileId, page.id).catch(() => null);
      return { ...describeMeta(page), snippet: cutSnippet(toToldLine(content?.content ?? ''), query) };
    }),
  );
  return { pages, total: found.length };
}

function describeDomain({ name, subdomains }: NotebookDomain) {
  return keepMarks({ name, subdomains }, { breadcrumb: { domain: name } });
}

function describeMeta({ id, title, breadcrumb, updatedAt, projectId }: NotebookPageMeta) {
  const { domain, subdomain, path = [] } = breadcrumb;
  return { id, title, domain, subdomain, ...(path.length > 0 && { path }), updatedAt, projectId };
}
