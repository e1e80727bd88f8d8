/** What the phone is told when the sync refuses something. Without a status it is a fault of this side. */
export class SyncError extends Error {
  constructor(
    readonly status: number,
    message: string,
    /** Further members of the answer. */
    readonly details: { reBootstrap?: true; reason?: string } = {},
  ) {
    super(message);
  }
}
