import { useState } from 'react';
import { useWindowEvent } from '../../../lib/window-events.js';

/** Whether a bar is shown: at first, and until somebody says otherwise. The bar and its switch both follow the event. */
export function useBarVisibility(
  event: 'kestrelbay:toggle-toolsbar' | 'kestrelbay:toggle-modelbar',
): boolean {
  const [isVisible, setIsVisible] = useState(true);
  useWindowEvent(event, (detail) => {
    if (typeof detail?.visible === 'boolean') setIsVisible(detail.visible);
  });
  return isVisible;
}
