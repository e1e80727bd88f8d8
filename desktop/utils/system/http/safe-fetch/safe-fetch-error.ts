import { cutText } from '#shared/texts/cut-text.js';

type SafeFetchCode =
  | 'INVALID_URL'
  | 'SCHEME_FORBIDDEN'
  | 'URL_CREDENTIALS_FORBIDDEN'
  | 'DESTINATION_BLOCKED'
  | 'DNS_UNAVAILABLE'
  | 'TRANSPORT_ERROR'
  | 'BODY_TOO_LARGE'
  | 'INVALID_REDIRECT'
  | 'TOO_MANY_REDIRECTS'
  | 'DEADLINE_EXCEEDED'
  | 'ABORTED';

const MAX_MESSAGE_LENGTH = 160;

/** Its message is safe to show: it never tells addresses, system errors or content. */
export class SafeFetchError extends Error {
  override readonly name = 'SafeFetchError';
  readonly code: SafeFetchCode;

  constructor(code: SafeFetchCode, message = 'Outbound request rejected') {
    super(cutText(message, MAX_MESSAGE_LENGTH));
    this.code = code;
  }
}
