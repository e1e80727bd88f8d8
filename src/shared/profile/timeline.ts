export const EVENT_PRECISIONS = ['day', 'month', 'year'] as const;
export type EventPrecision = (typeof EVENT_PRECISIONS)[number];

/** Something that happened in the user's life. An edit or a promotion gives it a new `id`. */
export type TimelineEvent = {
  id: string;
  content: string;
  /** When it was written down or last changed; ISO 8601, like every time here. */
  timestamp: string;
  /** When it happened: a year, a month (2026-05) or a day (2026-05-01), as `eventPrecision` says. */
  eventDate: string | null;
  eventPrecision: EventPrecision | null;
  /** Always 1: what the user has not confirmed yet is a proposal. */
  eventConfidence: number;
  tags: readonly string[];
  sources: SourceReference[];
  color: string | null;
  icon: string | null;
  /** The keystone that was made from it. */
  keystoneId: string | null;
  /** Always a web address. */
  referenceUrl: string | null;
  /** Marks of private things among which it was found. */
  madeFrom?: string[];
  /** In a listing: other programs hear nothing of it. */
  isPrivate?: boolean;
};

/**
 * Where an event comes from: `id` names a memory, `domain` and `pageId` a page of the notebook, `projectId` and `path` a
 * file.
 */
export type SourceReference = { kind: string } & Partial<
  Record<'id' | 'domain' | 'pageId' | 'projectId' | 'path', string>
>;

/** An approved keystone that says when something happened. */
export type TimelineKeystone = {
  id: string;
  isKeystone: true;
  content: string;
  eventDate: string;
  eventPrecision: string | null;
  importance: number;
  category: string | null;
  /** `superseded` when another keystone has taken its place. */
  status: string;
};

/** `GET /api/timeline/events`, in no order. */
export type TimelineListing = { events: TimelineEvent[]; keystones: TimelineKeystone[] };

/** `POST /api/timeline/events`, and `PATCH` with any of them. An address of null removes it. */
export type TimelineEventRequest = {
  content: string;
  eventDate: string;
  eventPrecision: EventPrecision;
  sources?: SourceReference[];
  tags?: string[];
  color?: string;
  icon?: string;
  referenceUrl?: string | null;
};

/** What both of them answer. */
export type TimelineEventAnswer = { event: TimelineEvent };

/** `GET /api/timeline/source-preview/:kind/:id` */
export type TimelineSource = {
  kind: string;
  id: string;
  type: string;
  content: string;
  timestamp: string | null;
  tags: readonly string[];
};

/** An event that a model has found, for the user to decide on. */
export type TimelineProposal = {
  id: string;
  content: string;
  eventDate: string;
  eventPrecision: EventPrecision;
  /** From 0 to 1. */
  eventConfidence: number;
  /** What the model gave as its reason, often a quotation. */
  rationale: string;
  sourceMemoryId: string | null;
  /** The beginning of that memory. */
  sourceMemoryContent: string | null;
  /** The name of the file in which it was found. */
  sourceDocument?: string;
  /** Marks of private things, which the event gets once the proposal is accepted. */
  madeFrom?: string[];
  status: 'pending' | 'accepted' | 'rejected';
  createdAt: string;
  acceptedAt?: string;
  rejectedAt?: string;
};

/** `GET /api/timeline/proposals`: those that the user has not decided on. */
export type TimelineProposalList = { proposals: TimelineProposal[] };

export type TimelineScanMode = 'quick' | 'full';

/** `GET /api/timeline/scan/status`: of the scan that runs, else of the last one since the start. */
export type TimelineScanStatus = {
  running: boolean;
  jobId: string | null;
  mode: TimelineScanMode | null;
  /** Of `total` memories. It stays below when the user has stopped the scan. */
  processed: number;
  total: number;
  /** Those of `processed` about which the model gave no usable answer. The next scan offers them again. */
  unreadCount: number;
  proposalCount: number;
  /** Why the scan failed, for the user to read. */
  error: string | null;
  startedAt: string | null;
  finishedAt: string | null;
};

/** `POST /api/timeline/proposals/batch-accept` */
export type AcceptedProposals = {
  acceptedCount: number;
  accepted: { proposalId: string; eventId: string }[];
};

/** `POST /api/timeline/extract-from-document` */
export type DocumentExtraction = {
  proposalCount: number;
  processedChunks: number;
  /** Those about which the model gave no usable answer, if there were any. */
  unreadChunks?: number;
  totalChars: number;
  filename: string;
};

export type Answered = { question: string; answer: string };

/** `POST /api/timeline-interview/question`, which gets what was asked before as `previousQA`. */
export type InterviewQuestionAnswer = { question: string };

/** `POST /api/timeline-interview/propose`: nothing is stored until the user saves it as an event. */
export type InterviewEvent = {
  proposal: {
    content: string;
    eventDate: string;
    eventPrecision: EventPrecision;
    originalAnswer: string;
    question: string;
  };
};
