/*
 * Shows the node in which a user commissions a piece and looks at the result. The data and the
 * known providers give the wishes, which feed the form, the hand of cards and the request. A
 * finished piece reaches the node's data through `hang`, whether it comes from the click, from an
 * errand found under the node's place or from the list of earlier pieces, and the result is drawn
 * from that data.
 */
import { Sparkles } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { formatListTime } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { CommissionedPiece, GlimmerworkProviders } from '#shared/graph/glimmerwork.js';
import { MODEL_FAMILIES } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { InlineSpinner } from '../kit/inline-spinner.js';
import { NodeButton } from '../kit/node-button.js';
import { NodeColumn } from '../kit/node-column.js';
import { NodeSelect } from '../kit/node-select.js';
import { NodeShell } from '../kit/node-shell.js';
import { RenamableHeader } from '../kit/renamable-header.js';
import type { CanvasNodeProps } from '../node-component.js';
import {
  COMMISSION_FAILURE,
  COMMISSION_PATH,
  commissionPiece,
  type GlimmerworkData,
  hang,
  placeOf,
  readWishes,
  tellFailure,
} from './commission.js';
import { CommissionFields, capitalize } from './commission-fields.js';
import { Hand } from './hand.js';
import { PieceResult } from './piece-result.js';
import { useHand } from './use-hand.js';
import { useKeptPieces } from './use-kept-pieces.js';

/**
 * Names for providers that the server's list does not contain, or not yet.
 */
const DREAMERS: Record<string, string> = { ...MODEL_FAMILIES, local: 'Your local model' };

/** Commissions a piece of art from a model, a page that runs by itself, and shows it. */
export function GlimmerworkPieceNode({ id, data, selected }: CanvasNodeProps<GlimmerworkData>) {
  const canvas = useCanvas();
  // Empty until the answer is there, which `readWishes` takes as no reason to replace the chosen
  // provider.
  const dreamers = useAnswer<GlimmerworkProviders>('/api/glimmerwork/providers').data?.providers ?? [];
  const wishes = readWishes(data, dreamers);
  const hand = useHand({ category: wishes.category, mode: wishes.mode });
  // Also of a window that was closed meanwhile.
  const commission = useErrand<CommissionedPiece>(`art/${placeOf(canvas, id)}`, {
    path: COMMISSION_PATH,
    failure: COMMISSION_FAILURE,
    // Called without a failure too, and then the node is left alone.
    tell: (failure) => failure && tellFailure(canvas, id, failure),
    onDone: (piece) => hang(canvas, id, piece),
  });
  // The stored status covers the time from the click on, and the errand covers one that is under
  // way while the node's data does not say so.
  const isRunning = data.status === 'generating' || commission.isRunning;
  const pieces = useKeptPieces(id, data, isRunning);
  const dreamer =
    dreamers.find(({ id }) => id === wishes.provider)?.name ??
    ownValue(DREAMERS, wishes.provider) ??
    'The dreamer';

  function create(): void {
    // The texts of the cards as they are at the click. Later changes to the hand do not reach this
    // request.
    const seeds = hand.cards.map(({ text }) => text);
    void canvas.runTurn(() => commissionPiece(canvas, id, wishes, seeds));
  }

  // The button waits for a category, which is empty only while a custom word is missing, and its
  // label says "Beautiful" until then. The list of pieces appears once there is one besides the
  // piece on show, so a single piece that is already shown brings no list.
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.glimmerworkPiece}
      minWidth={320}
      minHeight={240}
      isStreaming={isRunning}
    >
      <NodeColumn>
        <RenamableHeader {...{ id, data }} icon={Sparkles} title="Glimmerwork" />
        <div className="flex flex-auto flex-col gap-2.5 p-3">
          <CommissionFields nodeId={id} {...{ data, wishes, dreamers }} />
          <Hand hand={hand} />
          <NodeButton look="filled" disabled={isRunning || !wishes.category} onClick={create}>
            {isRunning && <InlineSpinner />}
            {isRunning
              ? 'Commissioning…'
              : `Create Glimmerwork ${capitalize(wishes.category || 'beautiful')}`}
          </NodeButton>
          {pieces.some(({ slug }) => slug !== data.slug) && (
            <NodeSelect
              label="Pieces so far"
              value={data.slug ?? ''}
              options={pieces.map(({ slug, title, created }) => ({
                value: slug,
                label: joinFacts(title || 'Untitled', formatListTime(created)),
              }))}
              onChange={(slug) => {
                // Hanging an earlier piece also sets the status to "complete" and clears an error
                // message. The list is disabled during a run, so a choice cannot overwrite the
                // status of the work.
                const piece = pieces.find((piece) => piece.slug === slug);
                if (piece) hang(canvas, id, piece);
              }}
              disabled={isRunning}
            />
          )}
          <PieceResult data={data} dreamer={dreamer} commission={isRunning ? commission : null} />
        </div>
      </NodeColumn>
    </NodeShell>
  );
}
