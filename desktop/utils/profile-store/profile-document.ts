import { isRecord, type JsonRecord } from '../../../src/shared/records.js';

/** What the profile's file holds. Keys beside the record itself survive a save. */
export type ProfileDocument = JsonRecord & { kestrelbAY_profile: JsonRecord };

export function isProfileDocument(value: unknown): value is ProfileDocument {
  return isRecord(value) && isRecord(value.kestrelbAY_profile);
}

/** The record of a document, empty when it has none. */
export function profileOf(document: unknown): JsonRecord {
  return toRecord(toRecord(document).kestrelbAY_profile);
}

/** Readers of a profile take every missing or misshapen part for an empty one. */
export function toRecord(value: unknown): JsonRecord {
  return isRecord(value) ? value : {};
}

export function toDocumentText(document: ProfileDocument): string {
  return JSON.stringify(document, null, 2);
}
