import type { CloudProvider } from '../models/catalog.js';

/** What the user loves, is good at, is needed for and can be paid for. */
export const IKIGAI_CIRCLES = ['love', 'strengths', 'world', 'paid'] as const;
/** Where two neighbouring circles meet: love with strengths, love with world, strengths with paid, world with paid. */
export const IKIGAI_INTERSECTIONS = ['passion', 'mission', 'profession', 'vocation'] as const;

export type IkigaiCircle = (typeof IKIGAI_CIRCLES)[number];
type IkigaiIntersection = (typeof IKIGAI_INTERSECTIONS)[number];
export type IkigaiRegion = IkigaiCircle | IkigaiIntersection;

/** The user's ikigai as a model draws it from what is known of them. `GET /api/ikigai` answers it as `doc`, or null. */
export type IkigaiDocument = {
  schema: 'ikigai@1';
  /** Counts the drawings; edits do not change it. */
  version: number;
  updatedAt: string;
  /** Who drew it last. */
  model: { id: string; provider: string };
  circles: Record<IkigaiCircle, IkigaiItem[]>;
  intersections: Record<IkigaiIntersection, IkigaiItem[]>;
  center: IkigaiCenter;
  /** What stood out to the model; may be empty. */
  reflection: string;
  /** Every conversation is told the statement of the centre. */
  guidingStar: boolean;
  /** How many of each the last drawing rests on. */
  sources: { keystones: number; timeline: number; notebook: number };
};

/** Every route of the ikigai answers it; null before the first drawing. */
export type IkigaiAnswer = { success?: true; doc: IkigaiDocument | null };

/** An item of a circle. One that is locked or the user's own outlives every new drawing. */
export type IkigaiItem = {
  id: string;
  text: string;
  evidence: IkigaiEvidence[];
  locked: boolean;
  source: 'ai' | 'user';
};

export type IkigaiCenter = {
  statement: string;
  evidence: IkigaiEvidence[];
  /** The statement is the user's from their first edit on: models only leave a `suggestion`. */
  editedByUser: boolean;
  suggestion?: string | null;
};

/** A label that long is only the beginning of what the user has written. */
export const LONGEST_LABEL = 140;

export type IkigaiEvidence = {
  kind: 'keystone' | 'timeline' | 'notebook';
  label: string;
  /** The id of the notebook page that it comes from. */
  pageId?: string;
  /** Drawings of earlier versions have none. */
  keystoneId?: string;
};

/** The body of `POST /api/ikigai/generate`, which answers `success` and `doc`. */
export type IkigaiRequest = { provider?: CloudProvider };

/** The body of `POST /api/ikigai/update`, which answers `success` and `doc`. */
export type IkigaiEdit =
  | { op: 'set-guiding-star'; enabled: boolean }
  | { op: 'set-center'; statement: string }
  | { op: 'add-item'; key: IkigaiRegion; text: string }
  | { op: 'edit-item'; key: IkigaiRegion; itemId: string; text: string }
  | { op: 'toggle-lock' | 'remove-item'; key: IkigaiRegion; itemId: string }
  /** Takes a removal back: the item stands in its old place again. */
  | { op: 'restore-item'; key: IkigaiRegion; item: IkigaiItem; place: number }
  /** Brings back the drawing that the last one has replaced. */
  | { op: 'undo-drawing' };
