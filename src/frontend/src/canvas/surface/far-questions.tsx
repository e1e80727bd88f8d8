import { useReactFlow, useViewportStore, ViewportPortal } from '@xyflow/react';
import { useCallback } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { useGraphSummary } from '../nodes/kit/context/use-graph-summary.js';
import { centreOn } from './centre-on.js';
import { type Box, boxOf, overlap } from './near-view.js';
import { FAR_ZOOM, QUESTION_SHARE, readQuestion } from './questions.js';

/** In pixels of the screen. */
const LINE = 16;
const GAP = 12;

type Question = { id: string; text: string; x: number; y: number; isAtRight: boolean; lines: number };

/** From afar, the questions stand readable beside their nodes: one sees how a conversation went, and gets to each part of it. */
export function FarQuestions() {
  // In steps, so that nothing is placed anew with each frame of a zoom.
  const zoom = useViewportStore(({ transform }) => Math.round(transform[2] * 50) / 50);
  const width = useViewportStore((view) => Math.round(view.width * QUESTION_SHARE));
  return zoom < FAR_ZOOM ? <Questions zoom={Math.max(zoom, 0.02)} width={width} /> : null;
}

function Questions({ zoom, width }: { zoom: number; width: number }) {
  const flow = useReactFlow();
  const { canvas } = useController();
  const questions = useGraphSummary(
    useCallback((nodes: CanvasNode[]) => placeQuestions(nodes, zoom, width), [zoom, width]),
  );

  function goTo(id: string): void {
    const node = canvas.getNode(id);
    if (node) centreOn(flow, node, 1);
  }

  return (
    <ViewportPortal>
      {questions.map(({ id, text, x, y, isAtRight, lines }) => {
        const place = `translate(${x}px, ${y}px) scale(${1 / zoom})`;
        const shift = isAtRight ? `translateX(${GAP}px)` : `translateX(calc(-100% - ${GAP}px))`;
        return (
          <button
            key={id}
            type="button"
            title={text}
            onClick={() => goTo(id)}
            className="nopan pointer-events-auto absolute top-0 left-0 origin-top-left text-left text-ink-soft text-xs hover:text-ink"
            style={{ width, transform: `${place} ${shift}` }}
          >
            <span className={lines > 1 ? 'line-clamp-2' : 'line-clamp-1'}>{text}</span>
          </button>
        );
      })}
    </ViewportPortal>
  );
}

/** Only where they cover neither nodes nor each other. */
function placeQuestions(nodes: CanvasNode[], zoom: number, width: number): Question[] {
  const taken = nodes.map(boxOf);
  const isFree = (box: Box, own?: Box) => !taken.some((other) => other !== own && overlap(other, box));
  const placed: { question: Question; box: Box }[] = [];
  for (const node of nodes) {
    const text = readQuestion(node);
    if (!text) continue;
    const { left, top, right } = boxOf(node);
    const room = (width + GAP) / zoom;
    const bottom = top + LINE / zoom;
    const sides = [
      { isAtRight: false, box: { left: left - room, top, right: left - 1, bottom } },
      { isAtRight: true, box: { left: right + 1, top, right: right + room, bottom } },
    ];
    const side = sides.find(({ box }) => isFree(box));
    if (!side) continue;
    taken.push(side.box);
    const { isAtRight, box } = side;
    const question = { id: node.id, text, x: isAtRight ? right : left, y: top, isAtRight, lines: 1 };
    placed.push({ question, box });
  }
  return placed.map(({ question, box }) => {
    const isRoomy = isFree({ ...box, bottom: box.bottom + LINE / zoom }, box);
    return isRoomy ? { ...question, lines: 2 } : question;
  });
}
