import { failWith } from '#lib/server/explain-failure.js';
import { setAnswer } from '#lib/server/use-answer.js';
import type { BioList, BioRecord } from '#shared/profile/bios.js';
import { sendWriting, type WritingRequest } from '../state/writing-requests.js';

export const BIOS = '/api/bio';
export const BIO_LIST = `${BIOS}/list`;

/** Rejects with the failure and its reason, as in "Generate failed: The model is busy". */
export function askBio<T>(
  path: string,
  { failure, ...request }: WritingRequest & { failure: string },
): Promise<T> {
  return sendWriting<T>(path, request).catch(failWith(failure));
}

/** Shows a bio in the list as it is stored now; a new one stands first. */
export function showInList(bio: BioRecord): void {
  setAnswer<BioList>(BIO_LIST, (known) => {
    const bios = known?.bios ?? [];
    const isListed = bios.some(({ id }) => id === bio.id);
    return { bios: isListed ? bios.map((other) => (other.id === bio.id ? bio : other)) : [bio, ...bios] };
  });
}

export function dropFromList(id: string): void {
  setAnswer<BioList>(BIO_LIST, (known) => known && { bios: known.bios.filter((bio) => bio.id !== id) });
}
