import type { ModelProvider } from '../models/catalog.js';

export const GLIMMERWORK_CATEGORIES = ['beautiful', 'fun', 'mysterious', 'spooky', 'calm', 'living'] as const;

/** A category word of the user's own is cut to this. */
export const MAX_CATEGORY_LENGTH = 24;

/** What an inspiration can be about, in the order in which a hand is told. */
export const INSPIRATION_FACETS = [
  'subject',
  'technique',
  'mood',
  'palette',
  'motion',
  'interaction',
] as const;

export type InspirationFacet = (typeof INSPIRATION_FACETS)[number];

/** A hand of inspirations, one short text for each facet that was drawn. */
export type InspirationHand = Partial<Record<InspirationFacet, string>>;

/** What a commission asks for: a place to walk through, a scene to look at from all sides, or anything at all. */
export const GLIMMERWORK_MODES = ['world', 'diorama', 'open'] as const;

export type GlimmerworkMode = (typeof GLIMMERWORK_MODES)[number];

/** What `GET /api/glimmerwork/providers` answers: whom the user can commission. */
export type GlimmerworkProviders = { providers: { id: ModelProvider; name: string }[] };

/** What `POST /api/glimmerwork/draw` takes and answers. */
export type DrawRequest = {
  category: string;
  mode: GlimmerworkMode;
  axes?: InspirationFacet[];
  /** An integer. The same one gives the same hand. */
  seed?: number;
};
export type DrawnHand = { hand: InspirationHand };

/** The body of `POST /api/glimmerwork/generate`. */
export type GlimmerworkCommission = {
  category: string;
  /** The category is a word of the user's own. */
  custom: boolean;
  guidance: string;
  mode: GlimmerworkMode;
  provider: string;
  projectId?: string;
  /** Where the piece will hang, such as a node of a canvas: it can be commissioned only once at a time. */
  place?: string;
  /** The texts of the hand; the server draws one itself when there are none. */
  seeds: string[];
  /** Without `seeds`, the server is to draw none either. */
  noSeeds?: boolean;
  /** An integer, from which the hand is drawn and the piece takes its chances. */
  numericSeed?: number;
};

export type GlimmerworkArtist = { id: string; label: string; provider: ModelProvider };

/** What `POST /api/glimmerwork/generate` answers: a new piece of the user's library. */
export type CommissionedPiece = {
  success: true;
  slug: string;
  title: string;
  statement: string;
  model: GlimmerworkArtist;
  category: string;
  seeds: string[];
  /** The piece is there, but something about it is odd. */
  needsAttention: boolean;
  reasons: string[];
};

/** A piece in the library, as far as its node shows it. */
export type KeptPiece = Pick<
  CommissionedPiece,
  'slug' | 'title' | 'statement' | 'model' | 'seeds' | 'needsAttention'
> & { created: string };

/**
 * What `GET /api/glimmerwork/pieces?place=…&projectId=…` answers, newest first: those that were commissioned for the place,
 * and those of the project that name none.
 */
export type KeptPieces = { pieces: KeptPiece[] };

/** What `GET /api/glimmerwork/piece/:slug` answers. */
export type GlimmerworkPiece = {
  /** The page as it runs within the application, which brings the libraries that it loads. */
  html: string;
  /** The page as it is stored, which runs anywhere. */
  storedHtml: string;
  manifest: unknown;
};
