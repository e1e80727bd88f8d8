import type { ProfileDocument } from '../../../../src/shared/profile.js';
import { isRecord, type JsonRecord, recordOf } from '../../../../src/shared/unknown-values.js';

export function isProfileDocument(value: unknown): value is ProfileDocument {
  return isRecord(value) && isRecord(value.kestrelbAY_profile);
}

/** The record of a document, empty when it has none. */
export function profileOf(document: unknown): JsonRecord {
  return recordOf(recordOf(document).kestrelbAY_profile);
}

export function toDocumentText(document: ProfileDocument): string {
  return JSON.stringify(document, null, 2);
}
