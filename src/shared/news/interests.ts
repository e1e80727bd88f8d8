/** A topic that the user follows. The news and the social trends are searched for these. */
export type InterestItem = {
  id: string;
  /** In the user's own words. None is added that an active one has, whatever its letter case and punctuation. */
  title: string;
  description: string;
  source: InterestSource;
  /** ISO 8601, like every time here. */
  createdAt: string;
  /** When it was last edited, archived or brought back. */
  lastTouchedAt: string;
  archived: boolean;
  /** What a mined interest was drawn from. */
  minedFrom?: string;
};

/** `mined`: proposed to the user, who has adopted it; `lumora-proposed`: added by Lumora. */
export type InterestSource = 'manual' | 'mined' | 'lumora-proposed';

/** `GET /api/interests`, the last one touched first. */
export type InterestList = { items: InterestItem[] };

/** `POST /api/interests` */
export type NewInterest = Pick<InterestItem, 'title' | 'description' | 'source' | 'minedFrom'>;

/** What every change of one interest answers. */
export type InterestAnswer = { item: InterestItem };
export type InterestDeleted = { success: true; id: string };

/** What the user may adopt. It becomes an interest by being added like any other. */
export type InterestCandidate = {
  title: string;
  description: string;
  source: 'lumora-proposed';
  minedFrom: 'keystones-synthesis';
};

/** `POST /api/interests/mine-from-profile` */
export type MinedInterests = {
  candidates: InterestCandidate[];
  /** The keystones and profile facts that the model was given. */
  totalScanned: number;
  /** The candidates left out because the user has them already. */
  alreadyKept: number;
  /** Why there are none, for the user to read. */
  note?: string;
};
