import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { NewsScanState, useNewsScan } from '../news/news-scan.js';

/** In place of the news on an interest. Their scan is the one of the News screen, for all interests at once. */
export function NoNewsYet() {
  const [isScanned, setIsScanned] = useState(false);
  const newsScan = useNewsScan(() => setIsScanned(true));
  return (
    <div className="flex flex-col gap-3 py-3">
      <p role="status" className="text-ink-faint">
        {isScanned
          ? 'There is news today, but none on this.'
          : 'Nothing yet. The next update of your news looks for it, too.'}
      </p>
      <NewsScanState newsScan={newsScan} />
      {!newsScan.scan.isRunning && (
        <Button
          size="small"
          title="Run a fresh news scan now"
          className="self-start"
          onClick={newsScan.startScan}
        >
          Scan now
        </Button>
      )}
    </div>
  );
}
