type ImageErrorCode =
  | 'IMAGE_SOURCE_FORBIDDEN'
  | 'IMAGE_SOURCE_UNAVAILABLE'
  | 'IMAGE_NOT_FOUND'
  | 'IMAGE_TYPE_FORBIDDEN'
  | 'IMAGE_FETCH_FAILED'
  | 'IMAGE_READ_FAILED'
  | 'IMAGE_TOO_LARGE'
  | 'INVALID_IMAGE_BYTES'
  | 'IMAGE_ABORTED'
  | 'IMAGE_DEADLINE_EXCEEDED';

/** Why an image may not enter a document. Its message tells neither paths nor addresses. */
export class DocxImageError extends Error {
  override readonly name = 'DocxImageError';

  constructor(
    readonly code: ImageErrorCode,
    message = 'DOCX image rejected',
  ) {
    super(message);
  }
}
