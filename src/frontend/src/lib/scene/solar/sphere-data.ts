import type { IdentitySphere } from '#shared/lumora/lumora-identity.js';

/** What Lumora's identity is drawn from, as a small solar system. */
export type SphereData = {
  seed: string;
  /** Her notes on the models' conversations. */
  particles: Pick<IdentitySphere['particles'][number], 'genus' | 'type' | 'timestamp'>[];
  /** How many statements about herself are valid now. */
  keystones: number;
  /** About how many tokens her notes and statements have. */
  tokens: number;
  timeline: string[];
  /** When each of her conversations began. */
  chats: (string | null)[];
  /** How often she has changed her statements. */
  revisions: number;
};

/** The colour of notes that models wrote in the margin of a flow. */
export const ASIDE_COLOR = '#F5EFE2';

/** How strongly a count shows in the picture: from 1/6 for ten and less to 1 for a million and more. */
export function logScale(count: number): number {
  return Math.min(1, Math.log10(Math.max(10, count)) / 6);
}

export type SunParams = {
  keystones: number;
  /** Groups of bright spots: one for each thought in which her notes have met. */
  faculae: number;
  contrast: number;
  glow: number;
};

const SUN_CONTRAST = 1.6;

export function sunParamsFromData(data?: SphereData): SunParams & { seed: string } {
  return {
    keystones: data?.keystones ?? 0,
    faculae: data?.particles.filter(({ genus }) => genus === 'lumora').length ?? 0,
    glow: 0.14 + 0.12 * logScale(data?.tokens ?? 0),
    contrast: SUN_CONTRAST,
    seed: data?.seed || 'lumora',
  };
}
