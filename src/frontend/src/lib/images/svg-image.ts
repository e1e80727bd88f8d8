/** Drawings are shown as images, never as part of the page: so their scripts do not run and nothing is loaded. */
export function svgAddress(svg: string): string {
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
}

type Size = { w: number; h: number };

const USUAL_SIZE: Size = { w: 1200, h: 800 };

function readSvgSize(svg: string): Size {
  try {
    const root = parseSvg(svg);
    const box = (root.getAttribute('viewBox') ?? '').trim().split(/[\s,]+/);
    const [, , w = 0, h = 0] = box.map(Number);
    if (box.length === 4 && w > 0 && h > 0) return { w, h };
    return readOwnSize(root) ?? USUAL_SIZE;
  } catch {
    return USUAL_SIZE;
  }
}

/** The drawing at another size; unchanged when it cannot be read. */
function withSvgSize(svg: string, width: number, height: number): string {
  try {
    const root = parseSvg(svg);
    if (!root.hasAttribute('viewBox')) {
      // Without a `viewBox`, the new size would cut the drawing off rather than scale it.
      const { w, h } = readOwnSize(root) ?? { w: width, h: height };
      root.setAttribute('viewBox', `0 0 ${w} ${h}`);
    }
    root.setAttribute('width', String(width));
    root.setAttribute('height', String(height));
    return new XMLSerializer().serializeToString(root);
  } catch {
    return svg;
  }
}

const LONGER_SIDE = 2000;

/** Draws an SVG as a PNG that is sharp on a large screen too; gives its data address. */
export async function rasterizeSvg(svg: string): Promise<string> {
  const { w, h } = readSvgSize(svg);
  const scale = Math.min(6, Math.max(2, LONGER_SIDE / Math.max(w, h)));
  const width = Math.round(w * scale);
  const height = Math.round(h * scale);
  const image = new Image();
  image.src = svgAddress(withSvgSize(svg, width, height));
  await image.decode().catch(() => {
    throw new Error('Failed to rasterize SVG');
  });
  const surface = document.createElement('canvas');
  Object.assign(surface, { width, height });
  const context = surface.getContext('2d');
  if (!context) throw new Error('Canvas unavailable');
  context.drawImage(image, 0, 0, width, height);
  return surface.toDataURL('image/png');
}

function parseSvg(svg: string): Element {
  const parsed = new DOMParser().parseFromString(svg, 'image/svg+xml');
  if (parsed.querySelector('parsererror')) throw new Error('The drawing is not well formed');
  return parsed.documentElement;
}

/** The size that the drawing states, if it does; "300px" counts as 300. */
function readOwnSize(root: Element): Size | null {
  const [w, h] = ['width', 'height'].map((name) => Number.parseFloat(root.getAttribute(name) ?? ''));
  return w! > 0 && h! > 0 ? { w: w!, h: h! } : null;
}
