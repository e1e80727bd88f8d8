/*
 * Saves an exported file in one request or two. The first asks with `webPictures=ask`; if it fails
 * with an answer that lists picture sites, the user is asked about those not agreed to before. A
 * second request then leaves the parameter out, or says `leave-out` after a refusal.
 */
import { saveFromServer } from '#lib/files/save-from-server.js';
import { ApiError } from '#lib/server/api.js';
import { confirm } from '#lib/window/confirm.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { WebPictures } from '#shared/writing/writing-export.js';

/** From which the user has agreed to fetch pictures, until the window is closed. */
const agreedSites = new Set<string>();

/** Saves an exported text, and fetches pictures for it from other sites only if the user agrees. */
export async function saveDocument(path: string, fallbackName: string): Promise<void> {
  const ask = (webPictures?: WebPictures) => {
    // A path with a query, such as `export.pdf?dateprefix=x`, goes on with `&webPictures=ask`, one
    // without with `?webPictures=ask`.
    const separator = path.includes('?') ? '&' : '?';
    return saveFromServer(webPictures ? `${path}${separator}webPictures=${webPictures}` : path, fallbackName);
  };
  try {
    await ask('ask');
  } catch (error) {
    const sites = error instanceof ApiError ? listOf(error.answer.pictureSites).map(String) : [];
    // An error that names no sites is no question about pictures, so it goes on to the caller.
    if (sites.length === 0) throw error;
    await ask((await mayFetchFrom(sites)) ? undefined : 'leave-out');
  }
}

async function mayFetchFrom(sites: string[]): Promise<boolean> {
  const unknown = sites.filter((site) => !agreedSites.has(site));
  if (unknown.length === 0) return true;
  const names = new Intl.ListFormat('en').format(unknown);
  const isAgreed = await confirm({
    title: 'Fetch pictures from the internet?',
    message: `The text shows pictures from ${names}. Whoever runs such a site learns that you have fetched them, and what is written in their addresses. Without them, the document says where a picture is missing.`,
    confirmLabel: 'Fetch Pictures',
    cancelLabel: 'Leave Them Out',
    mustAnswer: true,
  });
  // A refusal is not kept, so the next export asks again.
  if (isAgreed) for (const site of unknown) agreedSites.add(site);
  return isAgreed;
}
