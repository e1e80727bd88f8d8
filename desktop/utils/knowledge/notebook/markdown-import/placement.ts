import { basename } from 'node:path';
import { toNameForm } from '#shared/texts/same-name.js';

/** Where a file's page belongs in the notebook. */
type Placement = { notebook: string; section?: string; nestedPath?: string[]; pageTitle: string };

type PagePlace = { domain: string; subdomain?: string; path?: string[]; title: string };

const FORMAT_FOLDER = /^(?:md|markdown|html|txt)$/i;
/** A date and right behind it a time, and not a second date, as in the names of weeks. */
const RUN_FOLDER =
  /(?<!\d[-_]?)(?:\d{8}|\d{4}[-_]\d{2}[-_]\d{2}|\d{2}[-_]\d{2}[-_]\d{4})[T _-]\d{2}[-_:]?\d{2}(?:[-_:]?\d{2})?(?:[-_.]\d{3}Z)?(?![-_:]?\d)/;

/**
 * Reads notebook, section and title from the path below the chosen folder. Folders that an exporter adds for each run and
 * format mean nothing.
 */
export function placementFor(relativePath: string, root: string): Placement | null {
  const parts = toNameForm(relativePath).split('/').filter(Boolean);
  const file = parts.pop();
  if (!file) return null;
  const folders = parts.filter((name) => !FORMAT_FOLDER.test(name) && !RUN_FOLDER.test(name));
  const [notebook = toNameForm(basename(root)), section, ...nestedPath] = folders;
  return {
    notebook,
    ...(section && { section }),
    ...(nestedPath.length > 0 && { nestedPath }),
    pageTitle: file.replace(/\.md$/i, '').replace(/[-_]/g, ' '),
  };
}

/** Pages with the same key are the same page for the import. */
export function placementKey({ domain, subdomain = '', path = [], title }: PagePlace): string {
  const normalize = (name: string) => toNameForm(name).trim().toLowerCase();
  return [domain, subdomain, path.map(normalize).join('/'), title].map(normalize).join('\0');
}
