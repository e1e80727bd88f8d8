/*
 * Turns timeline events into one HTML page that stands alone, and that page into an iframe that
 * carries it in its srcdoc attribute. The events go through toEmbedEvents, which drops undated
 * ones, and land as JSON in a script element that the inlined script reads. The theme becomes CSS
 * variables ahead of the inlined stylesheet. The script finds its elements by the ids in this
 * markup, so the two have to change together.
 */
import type { TimelineEvent } from '#shared/profile/timeline.js';
import { type EmbedEvent, toEmbedEvents } from './embed-events.js';
import { escapeHtmlAttr, escapeHtmlText, jsonForScript } from './embed-text.js';
import { TIMELINE_EMBED_THEMES } from './embed-themes.js';
import TIMELINE_EMBED_CSS from './timeline-embed.css?raw';
import TIMELINE_EMBED_SCRIPT from './timeline-embed-script.js?raw';

export type EmbedOptions = {
  theme: keyof typeof TIMELINE_EMBED_THEMES;
  /** The height of the frame in pixels. */
  height: number;
  title?: string;
  /** Names the program that it was made with. */
  attribution: boolean;
};

export const DEFAULT_EMBED_HEIGHT = 360;

const PRODUCT_URL = 'https://kestrelbay.example/';

/** A page that shows the events wherever it is opened, without a server, a network or another file. */
export function buildTimelineEmbedHtml(
  events: readonly (EmbedEvent | TimelineEvent)[],
  { theme, title, attribution }: EmbedOptions,
): string {
  const variables = Object.entries(TIMELINE_EMBED_THEMES[theme]).map(([name, value]) => `${name}:${value};`);
  // Without a title this is undefined or empty and the template writes no heading; the title
  // element then says Timeline.
  const heading = title && `<div id="tl-title">${escapeHtmlText(title)}</div>\n`;
  const credit = `<a id="tl-attr" href="${PRODUCT_URL}" target="_blank" rel="noopener">Made with Kestrelbay</a>\n`;
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtmlText(title || 'Timeline')}</title>
<style>:root{${variables.join('')}}
${TIMELINE_EMBED_CSS}</style>
</head>
<body>
<div id="tl-root">
${heading || ''}<svg id="tl-svg" xmlns="http://www.w3.org/2000/svg"></svg>
<div id="tl-controls">
<button type="button" id="tl-zin" aria-label="Zoom in">+</button>
<button type="button" id="tl-zout" aria-label="Zoom out">\u2212</button>
<button type="button" id="tl-fit">Fit</button>
</div>
<div id="tl-card"></div>
${attribution ? credit : ''}<div id="tl-empty">No events yet</div>
</div>
<script type="application/json" id="tl-data">${jsonForScript({ events: toEmbedEvents(events) })}</script>
<script>
${TIMELINE_EMBED_SCRIPT}</script>
</body>
</html>
`;
}

/** One element to paste into any page, with all of the timeline in it. */
export function buildTimelineEmbedIframe(
  events: readonly (EmbedEvent | TimelineEvent)[],
  options: EmbedOptions,
): string {
  const { height } = options;
  // NaN, infinite, zero and negative heights fall back to 360. Others are rounded, so 420.6 gives
  // 421.
  const pixels = Number.isFinite(height) && height > 0 ? Math.round(height) : DEFAULT_EMBED_HEIGHT;
  const style = `width:100%;height:${pixels}px;border:0;border-radius:12px;overflow:hidden`;
  // The page is escaped a second time, as an attribute value. The browser undoes this layer when
  // it reads srcdoc, so the escapes inside the page survive.
  const page = escapeHtmlAttr(buildTimelineEmbedHtml(events, options));
  return `<iframe title="Timeline" srcdoc="${page}" style="${style}" loading="lazy"></iframe>`;
}
