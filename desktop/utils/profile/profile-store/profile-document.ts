import type { ProfileDocument } from '#shared/profile/profile.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

export function isProfileDocument(value: unknown): value is ProfileDocument {
  return isRecord(value) && isRecord(value.kestrelbAY_profile);
}

/** Older versions wrote it into every profile, and so into exports, without anybody having chosen it. */
const OLD_DEFAULT_TONE = 'casual_professional';

/** The record of a document, empty when it has none. */
export function profileOf(document: unknown): JsonRecord {
  const profile = recordOf(recordOf(document).kestrelbAY_profile);
  const style = recordOf(profile.communication_style);
  if (style.tone !== OLD_DEFAULT_TONE) return profile;
  return { ...profile, communication_style: { ...style, tone: '' } };
}

export function toDocumentText(document: ProfileDocument): string {
  return JSON.stringify(document, null, 2);
}
