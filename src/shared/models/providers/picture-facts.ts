type Choices = readonly [usual: string, ...others: string[]];

/** All that the program knows of how a provider draws pictures. */
export type PictureFacts = {
  /** Names the provider in requests and on stored canvases, so it stays as it is. */
  id: string;
  /** What menus call it. */
  name: string;
  /** Each with what the user should know before choosing it. The first draws unless another is chosen. */
  models: Readonly<Record<string, string>>;
  /** More of that, shown to who points at the choice. */
  modelNote?: string;
  /** Where one is missing, requests must not name any. */
  sizes?: Choices;
  qualities?: Choices;
  /** What its ended models called them. */
  formerQualities?: Readonly<Record<string, string>>;
  /** What a request needs beside the user's wishes. */
  requestFields?: Readonly<Record<string, string>>;
  /** Which limit it reports, where not that of a quota alone. */
  limitName?: string;
  /** Where a user proves who they are, if it draws for nobody else. */
  verificationPage?: string;
};
