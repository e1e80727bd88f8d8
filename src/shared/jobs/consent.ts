/** What a model wants to do and only the user may allow. It names in full what it is about. */
export type ConsentQuestion = {
  title: string;
  /** Line breaks stay. */
  message: string;
  /** What the user agrees to, as a verb. */
  confirmLabel: string;
  isDestructive?: boolean;
  /** What a yes can hold for until the conversation ends, such as a site, in words that the user reads. */
  lastingFor?: string[];
};

/** As open windows show it, until one of them answers. */
export type OpenConsentQuestion = ConsentQuestion & { id: string };

/** What `POST /api/consent/:id` takes. */
export type ConsentAnswer = {
  isGranted: boolean;
  /** The yes holds for the rest of the conversation. */
  isLasting?: boolean;
};

/** What `POST /api/pasted-texts` takes. */
export type PastedText = { text: string };
