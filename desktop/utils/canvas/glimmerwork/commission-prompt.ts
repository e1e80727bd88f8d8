import type { GlimmerworkMode } from '#shared/graph/glimmerwork.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { ALLOWED_CDNS, FLAVOR_LINES, RUNTIME } from '../../../config/glimmerwork-deck.js';
import { findCraftCard, findPalette } from './hands.js';
import type { RecentHistory } from './recent-history.js';

export type CommissionWishes = {
  /** In lower case. */
  category: string;
  /** The category is a word of the user's own. */
  custom: boolean;
  guidance: string;
  mode: GlimmerworkMode;
  seeds: string[];
  numericSeed: number;
  history: RecentHistory;
  /** Whom the piece will be credited to. */
  modelLabel: string;
  /** For a small model on this computer, which has little room for a long commission. */
  compact: boolean;
};

const SYSTEM_PROMPT =
  'You are the artist for this commission from the Glimmerwork studio. When you are ready, reply with a short fenced json block (title and statement) and then one fenced html block that holds the complete, self-contained file; nothing else is needed. Long, rich pieces are very welcome. A sentence or two of planning before the code is plenty, since the file is where the length belongs.';

const SCOPE =
  'There is no need for modesty. The pieces that people love are those in which an artist reached: layered scenes, living systems, shaders and post-processing, sound, real interactivity. The whole range is open to you: three.js and WebGL, GLSL, 2D canvas, SVG, CSS, generative audio. Hundreds of lines are welcome. Stillness and spectacle are both fine. People come back to finished pieces, in which the last five percent got its due.';

const COMMISSION_FRAMES: Record<GlimmerworkMode, string> = {
  world: ' It is a small world: a place that someone can stand in and explore.',
  diorama: ' It is a diorama: a small scene to turn in the hands and watch.',
  open: '',
};

const VIEWER_FRAMES: Record<GlimmerworkMode, string | false> = {
  world:
    'The world wanders beautifully by itself, with a slow and curious camera, because a visitor of the gallery may only watch. A click hands over control: pointer lock with mouse look and the WASD keys, Esc to let go, and a small, quiet hint so that people know. On touch screens, and wherever the lock is refused, a gentle drag looks around. The world is bounded honestly, by a fog horizon, a valley, a treeline or a wrap, and is no endless empty plane. The first view is composed like a painting.',
  diorama:
    'One subject in the centre, complete in itself: a museum piece on a turntable. Orbit controls with a gentle automatic rotation give it life for a visitor who never touches it. Damping is on, and the zoom is clamped, so that nobody gets lost inside or stranded far away. It is beautiful from every angle that the orbit allows.',
  open: false,
};

const IMAGINE_FIRST =
  'Imagine first. Before you write any code, dream up two or three quite different pieces, and choose the one that excites you most, not the safest.';

const REPLY_FORMAT = `When you're ready, please reply with:
1. a \`\`\`json block: {"title": "...", "statement": "1–3 sentences, in your own voice, about what you made and why"}
2. a \`\`\`html block containing the complete file.`;

const CLOSING =
  'Take whatever creative risks you like, and surprise us. Thank you for making a piece with us today.';

const DEFAULT_PALETTE_NOTE =
  'the first colour makes a good ground and the last a scarce highlight; blending between neighbours beats jumping';

/** What the artist is asked for. The same wishes give the same texts. */
export function buildPrompt(wishes: CommissionWishes): { system: string; user: string } {
  const { category, custom, guidance, mode, seeds, history, modelLabel, compact } = wishes;
  const line = ownValue(FLAVOR_LINES, custom ? 'custom' : category) ?? FLAVOR_LINES.beautiful!;
  const displayCategory = custom ? category : category.charAt(0).toUpperCase() + category.slice(1);
  const paragraphs = [
    'Hello, and thank you for being here.',
    `This is an open commission from Kestrelbay's Glimmerwork studio. There is no client to satisfy and no wrong answer: it is art for the joy of it. The piece will be saved and credited to you by name (${modelLabel}), and may be shared in a public gallery of works by different AI models, where people can watch it, interact with it, download it and read the artist's statement.`,
    `Today's commission: ${displayCategory}. Please make one piece as one single, self-contained HTML file.${COMMISSION_FRAMES[mode]}`,
    line.replace('{word}', () => category),
    SCOPE,
    !compact && describeRuntime(),
    VIEWER_FRAMES[mode],
    IMAGINE_FIRST,
    guidance.trim() && `The curator offers this guidance — please weave it in:\n"${guidance.trim()}"`,
    seeds.length > 0 && describeHand(seeds),
    history.labels.length > 0 && describeHistory(history),
    describeCraft(wishes),
    REPLY_FORMAT,
    CLOSING,
  ];
  return { system: SYSTEM_PROMPT, user: paragraphs.filter(Boolean).join('\n\n') };
}

/** Indented and not fenced: the reply is read by its fences, and some models repeat what they are shown. */
function describeRuntime(): string {
  const importMap = RUNTIME.importMapSnippet().replace(/^/gm, '    ');
  return `The studio keeps a runtime ready. If your piece wants three.js, paste the following import map unchanged: it resolves offline in the studio and on the open web alike, so the piece stays portable.

${importMap}

It brings all of three, and its addons under \`three/addons/\`: composers, controls, noise and the rest.`;
}

function describeHand(seeds: string[]): string {
  return `As a spark, here is a hand drawn from the studio's inspiration deck:

${seeds.map(describeSeed).join('\n')}

Every card is an offer, not an instruction. The notes are what the studio has learned makes each card sing. Remixing the palette, setting a card aside or following a different idea entirely are all welcome.`;
}

function describeSeed(seed: string): string {
  const card = findCraftCard(seed);
  if (card) {
    const look = 'stack' in card ? ` — ${card.stack}` : '';
    const notes = card.hints ? `\n    studio notes: ${card.hints}` : '';
    return `  craft card: ${card.name}${look}${notes}`;
  }
  const palette = findPalette(seed);
  if (!palette) return `  · ${seed}`;
  const { name, ramp, note = DEFAULT_PALETTE_NOTE } = palette;
  return `  palette: ${name} — ${ramp.join(' ')}\n    (${note})`;
}

function describeHistory({ labels, overworked, untraveled }: RecentHistory): string {
  const corners =
    overworked && untraveled.length > 0
      ? ` The deck notes that ${overworked} has had a lovely run lately; corners of the deck that no one has visited recently include ${untraveled.join(', ')}.`
      : '';
  return `For variety: recent pieces in this category explored ${labels.join(', ')}.${corners} Wandering somewhere new is wonderful, and more in familiar territory is welcome too.`;
}

function describeCraft({ numericSeed, compact }: CommissionWishes): string {
  const items = [
    `One complete HTML file, self-contained except for pinned library versions from ${ALLOWED_CDNS.join(', ')}.${compact ? '' : ' The import map above is the path that is guaranteed to work offline.'}`,
    'Beautiful with no interaction at all, since it may play unattended in a gallery. Interactivity on top is a bonus.',
    'Smooth on a mid-range machine. Fill the viewport, show no scrollbars, set a title element, and pause on the visibilitychange event, hushing any audio with it. Prefer many simple things (instancing, single buffers, one big shader) to a few expensive ones. Use a device pixel ratio of up to 2 for crisp 2D work, but a ratio of 1, or a smaller internal buffer that the browser scales up, for full-screen shaders.',
    "For WebGL: request the context with powerPreference 'high-performance', lean on emissive materials and glow rather than on many lights, and handle the webglcontextlost event (prevent its default, then rebuild or reload), since pieces in the gallery run for hours.",
    'Sound is a gift that the viewer opens. The piece is complete and beautiful in silence; a small toggle starts the audio on a click, with a gentle master gain, and every start and stop is ramped.',
    'Storage interfaces such as localStorage are not available where pieces live. Keep state in memory.',
    describeSeedKit(numericSeed, compact),
    'The last five percent is where the piece comes alive: a touch of vignette or grain, motion that eases rather than runs linear, colour drawn from a ramp instead of raw hues, one chosen restraint. If you have room for nothing else, have room for that.',
    'No network calls at run time beyond the library imports.',
  ];
  const header =
    'A few practical guardrails, and thank you for minding them. They are the frame, not the picture:';
  return [header, ...items.map((item) => `- ${item}`)].join('\n');
}

function describeSeedKit(numericSeed: number, compact: boolean): string {
  const request = `When convenient, seed all randomness from the number ${numericSeed}, so that this exact piece can be revisited`;
  if (compact) return `${request}.`;
  return `${request}: let every random number go through one seeded generator. Here is the studio's pocket kit, to copy:

      const mulberry32 = (a) => () => { a = (a + 0x6d2b79f5) | 0; let t = Math.imul(a ^ (a >>> 15), a | 1); t = (t + Math.imul(t ^ (t >>> 7), t | 61)) ^ t; return ((t ^ (t >>> 14)) >>> 0) / 4294967296; };
      const random = mulberry32(${numericSeed}); // goes wherever Math.random would have gone
      // 2D canvas: on resize, set canvas.width and canvas.height to the CSS size times the pixel ratio, then call ctx.setTransform(ratio, 0, 0, ratio, 0, 0). It replaces the transform; ctx.scale would multiply it with each resize.`;
}
