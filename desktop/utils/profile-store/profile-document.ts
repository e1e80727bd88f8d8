import { isRecord, type JsonRecord, recordOf } from '../../../src/shared/records.js';

/** What the profile's file holds. Keys beside the record itself survive a save. */
export type ProfileDocument = JsonRecord & { kestrelbAY_profile: JsonRecord };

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
