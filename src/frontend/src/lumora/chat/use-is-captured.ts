import { useEffect, useState } from 'react';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';

/** Whether a picture of the window is being taken, which is to show the screen without the panel. */
export function useIsCaptured(): boolean {
  const [isCaptured, setIsCaptured] = useState(false);
  useEffect(() => {
    const bridge = getDesktopBridge();
    const stopPrepare = bridge?.onPrepareScreenshot(() => setIsCaptured(true));
    const stopRestore = bridge?.onRestoreScreenshot(() => setIsCaptured(false));
    return () => {
      stopPrepare?.();
      stopRestore?.();
    };
  }, []);
  return isCaptured;
}
