/** What `GET /api/settings/nightly-schedule` answers. */
export type NightlySchedule = {
  enabled: boolean;
  /** The user's own time of day. */
  hour: number;
  minute: number;
  /** The most groups of memories that one night sums up; null stands for all. */
  maxGroups: number | null;
  /** Null for the first moments after the start, and while nothing is planned. */
  scheduledAt: string | null;
};

/** What `GET` and `POST /api/settings/auto-process` answer: whether work begins after each start. */
export type StartupProcessing = { enabled: boolean };

/** What `GET /api/settings/background-cloud-consent` answers. */
export type CloudConsent = {
  enabled: boolean;
  /** The model that would sum memories up. */
  processingModel: string;
  localProcessing: boolean;
  /** Work that nobody watches is held back until the user agrees. */
  required: boolean;
};
