import type { OverlayReply, ReplySignal } from '../conversation/overlay-message.js';

export type BannerTone = 'warning' | 'running' | 'resolved';

type Banner = { tone: BannerTone; lead: string; explanation: string; tooltip?: string };

/** What befell a reply before it became what it is. */
export function describeRetries(reply: OverlayReply): Banner[] {
  const { hallucinationSignals, originalHallucinationSignals } = reply;
  const banners: Banner[] = [];

  if (reply.retryInProgress) {
    const tooltip = listSignals('Detected: ', originalHallucinationSignals);
    banners.push(
      reply.retryReason === 'empty-turn'
        ? {
            tone: 'running',
            lead: '↻ Retrying after an empty turn…',
            explanation:
              'The first attempt ended without producing any reply (no text, no tool calls) — re-running it now.',
            tooltip,
          }
        : {
            tone: 'running',
            lead: '↻ Retrying with forced tool use…',
            explanation:
              'Caught a hallucination on the first stream — re-running with the structural constraint engaged so the response is grounded in actual tool calls.',
            tooltip,
          },
    );
  }

  if (reply.retriedFromHallucination && reply.hallucinationSuspected) {
    banners.push({
      tone: 'warning',
      lead: '⚠ Retried but still flagged.',
      explanation:
        "Forced tool use didn't resolve the hallucination signals — the structural defense was bypassed. Content above may not reflect actual canvas state.",
      tooltip: listSignals('Retry still flagged: ', hallucinationSignals),
    });
  } else if (reply.retriedFromHallucination) {
    banners.push({
      tone: 'resolved',
      lead: '✓ Retried with forced tool use.',
      explanation:
        'Caught a hallucination on the first stream and re-ran with the structural constraint engaged. The response below is from the corrected stream.',
      tooltip: listSignals('First stream caught: ', originalHallucinationSignals),
    });
  } else {
    if (reply.retriedFromEmptyTurn) {
      banners.push({
        tone: 'resolved',
        lead: '✓ Retried after an empty turn.',
        explanation:
          'The first attempt ended without producing any reply; the response below is from the second attempt.',
      });
    }
    if (reply.hallucinationSuspected) {
      banners.push({
        tone: 'warning',
        lead: '⚠ Possible hallucination.',
        explanation:
          "Lumora described canvas state but didn't call any tools to verify. Content above may not reflect actual canvas content. Your next message will auto-inject a correction note.",
        tooltip: listSignals('Detected: ', hallucinationSignals),
      });
    }
  }
  return banners;
}

function listSignals(lead: string, signals: ReplySignal[] = []): string | undefined {
  return signals.length > 0 ? lead + signals.map(({ type }) => type).join(', ') : undefined;
}
