import type { PieceChanges } from '../../../shared/writing-requests.js';
import type { Studio } from './state/studio.js';
import { askStudio, PIECES } from './state/studio-requests.js';

/** Gives a piece its profile, also when another piece is open by now. */
export async function attachProfile(
  studio: Studio,
  pieceId: string,
  profile: Pick<PieceChanges, 'toneProfileId' | 'pressProfileId'>,
): Promise<void> {
  if (studio.readPiece()?.id === pieceId) await studio.savePiece(profile);
  else await askStudio(`${PIECES}/${pieceId}`, { failure: 'Save failed', method: 'PATCH', body: profile });
}
