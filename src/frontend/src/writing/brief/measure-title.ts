/**
 * Rates a title by its number of characters and by its drawn width against two pixel limits. Each
 * of the three checks gives its own status, and the worst of them becomes the overall one. The
 * width comes from a canvas context that is made on first use and then shared.
 */
export type TitleStatus = 'ok' | 'warn' | 'over';

export const TITLE_CHAR_LIMIT = 60;
const TITLE_CHAR_WARN = 55;
/** Where search results cut a title, in the font in which they show it. */
export const TITLE_METER_TARGETS = {
  desktop: { label: 'Desktop', titlePx: 580 },
  mobile: { label: 'Mobile', titlePx: 920 },
} as const;
const TITLE_PX_WARN_MARGIN = 40;
const TITLE_METER_FONT = '20px Arial, "Liberation Sans", sans-serif';

let surface: CanvasRenderingContext2D | null | undefined;

/** Whether search results show the whole title. */
export function measureTitle(title = '', measure = measureWidth) {
  const chars = title.length;
  const px = Math.ceil(measure(title));
  const charStatus = rate(chars, TITLE_CHAR_LIMIT, TITLE_CHAR_WARN);
  const { desktop, mobile } = TITLE_METER_TARGETS;
  // For desktop the warning starts above 580 - 40 = 540 pixels.
  const desktopStatus = rate(px, desktop.titlePx, desktop.titlePx - TITLE_PX_WARN_MARGIN);
  const mobileStatus = rate(px, mobile.titlePx, mobile.titlePx - TITLE_PX_WARN_MARGIN);
  const statuses = [charStatus, desktopStatus, mobileStatus];
  const overallStatus: TitleStatus = statuses.includes('over')
    ? 'over'
    : statuses.includes('warn')
      ? 'warn'
      : 'ok';
  return { chars, px, charStatus, desktopStatus, mobileStatus, overallStatus };
}

function rate(value: number, limit: number, warn: number): TitleStatus {
  // Both bounds are exclusive: 55 characters are ok, 56 to 60 warn, 61 are over.
  return value > limit ? 'over' : value > warn ? 'warn' : 'ok';
}

/** In pixels; 0 where the browser cannot draw. */
function measureWidth(text: string): number {
  // A null context counts as unset here, so the next call tries again.
  surface ??= document.createElement('canvas').getContext('2d');
  if (!surface) return 0;
  surface.font = TITLE_METER_FONT;
  return surface.measureText(text).width;
}
