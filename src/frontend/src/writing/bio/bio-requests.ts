import type { BioList, BioRecord } from '../../../../shared/bios.js';
import { errorMessage, textOf } from '../../../../shared/unknown-values.js';
import { ApiError } from '../../lib/api.js';
import { setAnswer } from '../../lib/use-answer.js';
import { askWriting } from '../state/writing-requests.js';

export const BIOS = '/api/bio';
export const BIO_LIST = `${BIOS}/list`;

type BioRequest = { failure: string; method?: 'GET' | 'POST' | 'PATCH' | 'DELETE'; body?: unknown };

/** Rejects with the failure and its reason, as in "Generate failed: The model is busy". */
export async function askBio<T>(path: string, { failure, ...request }: BioRequest): Promise<T> {
  return askWriting<T>(path, { failure, ...request }).catch((error) => failFor(failure, error));
}

export function failFor(failure: string, error: unknown): never {
  throw new Error(`${failure}: ${readReason(error)}`, { cause: error });
}

function readReason(error: unknown): string {
  const refusal = error instanceof Error && error.cause instanceof ApiError ? error.cause : error;
  if (!(refusal instanceof ApiError)) return errorMessage(error);
  return textOf(refusal.answer.message) || textOf(refusal.answer.error) || `HTTP ${refusal.status}`;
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
