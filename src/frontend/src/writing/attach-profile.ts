import type { PieceChanges } from '#shared/writing/writing-requests.js';
import type { Writing } from './state/writing.js';
import { askWriting, PIECES } from './state/writing-requests.js';

/** Gives a piece its profile, also when another piece is open by now. */
export async function attachProfile(
  writing: Writing,
  pieceId: string,
  profile: Pick<PieceChanges, 'toneProfileId' | 'pressProfileId'>,
): Promise<void> {
  if (writing.readPiece()?.id === pieceId) await writing.savePiece(profile);
  else await askWriting(`${PIECES}/${pieceId}`, { failure: 'Save failed', method: 'PATCH', body: profile });
}
