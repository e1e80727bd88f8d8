type SvgCheck = { ok: true; svg: string } | { ok: false; error: string };

export const MAX_SVG_BYTES = 256 * 1024;

/** Browsers pass over line breaks inside the name of a scheme. */
const SCRIPT_SCHEME = 'javascript:'.split('').join('[\\t\\r\\n]*');

const FORBIDDEN: [pattern: RegExp, error: string][] = [
  [/<script[\s/>]/i, 'inline <script> is not allowed'],
  // A slash or a closing quote parts attributes as well as a blank does.
  [/(?:\s|<[\w:-]+\/+|["']\/*)on\w+\s*=/i, 'event handlers (on*) are not allowed'],
  [/<foreignObject[\s/>]/i, '<foreignObject> is not allowed'],
  [
    new RegExp(
      `href\\s*=\\s*(?:["']\\s*)?(?:(?:https?:)?//|${SCRIPT_SCHEME})|(?:url\\(|@import)\\s*(?:["']\\s*)?(?:https?:)?//`,
      'i',
    ),
    'remote references (href / xlink:href to URLs) are not allowed',
  ],
];

/**
 * Checks a picture that a model wrote. The error goes back to the model. This looks at the text only, so a picture that
 * passes must still be shown as an image, where no script runs.
 */
export function validateSvg(raw: unknown): SvgCheck {
  const svg = String(raw ?? '').trim();
  if (!svg) return refuse('svg is required');
  if (!svg.startsWith('<svg')) return refuse('svg must be a complete <svg> element');
  if (Buffer.byteLength(svg) > MAX_SVG_BYTES) return refuse('svg too large (256KB cap)');
  const readable = decodeCharacterReferences(svg);
  const broken = FORBIDDEN.find(([pattern]) => pattern.test(readable));
  return broken ? refuse(broken[1]) : { ok: true, svg };
}

function refuse(error: string): SvgCheck {
  return { ok: false, error };
}

/** A scheme can be spelled with them: `&#106;avascript:`. */
function decodeCharacterReferences(text: string): string {
  return text.replace(/&#(?:x([0-9a-f]{1,6})|(\d{1,7}));?/gi, (reference, hex?: string, decimal?: string) => {
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : reference;
  });
}
