import { createRoot } from 'react-dom/client';
import { TooltipArea } from '../../lib/ui/tooltip.js';
import { DailyInsightCard } from '../insight/daily-insight-card.js';
import { ProcessingDial } from '../processing/processing-dial.js';
import '../../theme.css';

/** The cards of the home screen whose routes are still to come, by themselves. */
createRoot(document.getElementById('root')!).render(
  <TooltipArea>
    <main className="flex flex-col gap-6 p-8">
      <DailyInsightCard />
      <ProcessingDial hasApiKey />
    </main>
  </TooltipArea>,
);
