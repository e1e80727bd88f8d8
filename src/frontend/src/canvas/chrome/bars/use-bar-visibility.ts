import { useState } from 'react';
import { useWindowEvent } from '#lib/window/window-events.js';

/** Models are chosen where a message is written; the bar shows those of all providers at once. */
const SHOWN_AT_FIRST = { 'kestrelbay:toggle-toolsbar': true, 'kestrelbay:toggle-modelbar': false };

/** Whether a bar is shown, until somebody says otherwise. The bar and its switch both follow the event. */
export function useBarVisibility(event: keyof typeof SHOWN_AT_FIRST): boolean {
  const [isVisible, setIsVisible] = useState(SHOWN_AT_FIRST[event]);
  useWindowEvent(event, (detail) => {
    if (typeof detail?.visible === 'boolean') setIsVisible(detail.visible);
  });
  return isVisible;
}
