import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { NotebookPageMeta } from '#shared/notebook/notebook.js';

const PAGE_COUNT = 70_000;
const DOMAIN_COUNT = 40;
const SUBDOMAIN_COUNT = 8;
const START_MS = Date.UTC(2020, 0, 1);

type NotebookOptions = {
  pageCount?: number;
  /** Without it, the pages have no texts. */
  writeText?: (page: number) => string;
};

/** A notebook as the import of a large archive leaves it. */
export function generateNotebook(
  profileDir: string,
  { pageCount = PAGE_COUNT, writeText }: NotebookOptions = {},
): void {
  const folder = join(profileDir, 'notebooks');
  const subdomains = Array.from({ length: SUBDOMAIN_COUNT }, (_, number) => `Section ${number}`);
  const domains = Array.from({ length: DOMAIN_COUNT }, (_, number) => {
    return { id: `domain-${number}`, name: `Notebook ${number}`, profileId: 'bench', subdomains };
  });
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'domains.json'), JSON.stringify(domains, null, 2));
  const pages = Array.from({ length: pageCount }, generatePage);
  writeFileSync(join(folder, 'pages.json'), JSON.stringify(pages));
  if (!writeText) return;
  const texts = join(folder, 'content');
  mkdirSync(texts, { recursive: true });
  for (const [page, { id }] of pages.entries()) writeFileSync(join(texts, `${id}.html`), writeText(page));
}

function generatePage(_: unknown, number: number): NotebookPageMeta {
  const createdAt = new Date(START_MS + number * 60_000).toISOString();
  return {
    id: `page${String(number).padStart(17, '0')}`,
    title: `Minutes of meeting ${number} about boats and the weather`,
    breadcrumb: {
      identity: 'bench',
      domain: `Notebook ${number % DOMAIN_COUNT}`,
      subdomain: `Section ${Math.floor(number / DOMAIN_COUNT) % SUBDOMAIN_COUNT}`,
    },
    createdAt,
    updatedAt: createdAt,
    source: 'onenote',
  };
}
