import { createRoot } from 'react-dom/client';
import { TooltipArea } from '#lib/ui/tooltip.js';
import { DailyInsightCard } from '../insight/daily-insight-card.js';
import { ProcessingDial } from '../processing/processing-dial.js';
import '../../theme.css';

/** Cards of the home screen, by themselves: their states are hard to bring about in the whole application. */
createRoot(document.getElementById('root')!).render(
  <TooltipArea>
    <main className="flex flex-col gap-6 p-8">
      <DailyInsightCard />
      <ProcessingDial hasApiKey />
    </main>
  </TooltipArea>,
);
