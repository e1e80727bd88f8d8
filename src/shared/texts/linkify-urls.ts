import { withoutEnd } from './without-end.js';

/** Makes links of the web addresses in a text that is already escaped. */
export function linkifyUrls(escapedText: string): string {
  return escapedText.replace(/https?:\/\/(?:(?!&(?:gt|lt|quot);)[^\s<>"])+/g, (run) => {
    const url = withoutEnd(run, /[.,;:!?)\]}>]/);
    const link = `<a target="_blank" rel="noopener noreferrer" href="${url}">${url}</a>`;
    return link + run.slice(url.length);
  });
}
