/*
 * Shows the text of an insight with a line of facts below it: what it was drawn from, whether
 * Lumora voiced it and which model wrote it. The same line lets the user ask for another insight,
 * or stop the writing of it, while the current text stays in place. InsightSources is mounted only
 * once the origins are opened, so its request waits until then.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { nameModel } from '#lib/words/model-names.js';
import type { Errand } from '#lib/work/use-errand.js';
import type { DailyInsight } from '#shared/profile/daily-insight.js';
import { InsightSources } from './insight-sources.js';

type InsightBodyProps = {
  insight: DailyInsight;
  /** The writing of another one. */
  writing: Errand;
  /**
   * Why the last attempt at another insight failed, or null. It appears below the current text and
   * does not replace it.
   */
  failure: string | null;
  regenerate: () => void;
};

export function InsightBody({ insight, writing, failure, regenerate }: InsightBodyProps) {
  // The card keys this component by the insight's id, so a new insight starts with its sources
  // closed again.
  const [isOpen, setIsOpen] = useState(false);
  const { id, content, lumoraVoiced, authorModel } = insight;
  // Three memories and one keystone read "3 memories + 1 keystone". An empty list yields an empty
  // string, which the filter drops, so no stray plus sign is left. If both are empty, the button
  // is not shown at all.
  const origins = [
    countOf(insight.sourceMemoryIds, 'memory', 'memories'),
    countOf(insight.sourceKeystoneIds, 'keystone', 'keystones'),
  ].filter(Boolean);

  return (
    <>
      <p className="whitespace-pre-line break-words text-lg">{content}</p>
      <div className="mt-2 flex items-start gap-2 text-ink-faint text-sm">
        <div className="flex min-h-7 min-w-0 flex-1 flex-wrap items-center gap-x-3">
          {origins.length > 0 && (
            <Button
              look="quiet"
              size="small"
              className="-ml-2.5"
              aria-expanded={isOpen}
              onClick={() => setIsOpen(!isOpen)}
            >
              Drawn from {origins.join(' + ')} {isOpen ? '▴' : '▾'}
            </Button>
          )}
          {lumoraVoiced && (
            <span title={authorModel ? `Voiced by Lumora (${authorModel})` : 'Voiced by Lumora'}>
              <Badge tone="sun">Lumora</Badge>
            </span>
          )}
          {authorModel && (
            <span title="Model that wrote this insight" className="min-w-0 truncate">
              {nameModel(authorModel)}
            </span>
          )}
        </div>
        <span className="flex shrink-0 items-center gap-1">
          <StopButton errand={writing} />
          <IconButton
            label="Generate another insight"
            title="Generate another insight for today. The current one is kept in history."
            size="small"
            disabled={writing.isRunning}
            onClick={regenerate}
          >
            <RefreshCw className={classNames(writing.isRunning && 'animate-spin')} />
          </IconButton>
        </span>
      </div>
      {failure && (
        <p role="alert" className="mt-1 break-words text-bad text-sm">
          There is no other insight yet: {failure}
        </p>
      )}
      {isOpen && <InsightSources insightId={id} />}
    </>
  );
}

/**
 * Gives '' for an empty list instead of "0 memories", which is what the filter above relies on;
 * one id gives "1 memory".
 */
function countOf(ids: string[], one: string, many: string): string {
  return ids.length === 0 ? '' : `${ids.length} ${ids.length === 1 ? one : many}`;
}
