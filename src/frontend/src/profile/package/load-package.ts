/*
 * Asks the server for the export and brings its two kinds of answer, a JSON profile or a written
 * text, into one ContextPackage.
 */
import { splitEntries } from '#lib/forms/split-entries.js';
import { getJson } from '#lib/server/api.js';
import type { ExportedProfile, ExportRequest, ProfileText, ScrubStatus } from '#shared/profile/profile.js';
import type { PackageOptions } from './package-options.js';

export type ContextPackage = { content: string; scrubStatus?: ScrubStatus };

export async function loadPackage(options: PackageOptions, signal?: AbortSignal): Promise<ContextPackage> {
  const { format, includeKeystones, redact } = options;
  const preserveTerms = splitEntries(options.preserveTerms);
  // An empty list of terms leaves the preserveTerms key out altogether, because spreading false
  // adds nothing.
  const request: ExportRequest = {
    format,
    listRemoved: true,
    includeKeystones,
    redact: { ...redact, ...(preserveTerms.length > 0 && { preserveTerms }) },
  };
  const ask = <Answer>() =>
    getJson<Answer>('/api/export-profile', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(request),
      signal,
    });
  if (format === 'json') {
    // The status arrives inside the profile and is lifted out here, so that it does not end up in
    // the exported JSON.
    const { _scrubStatus: scrubStatus, ...profile } = await ask<ExportedProfile>();
    return { content: JSON.stringify(profile, null, 2), scrubStatus };
  }
  const { content, scrubStatus } = await ask<ProfileText>();
  if (!content) throw new Error('Empty response from server.');
  return { content, scrubStatus };
}
