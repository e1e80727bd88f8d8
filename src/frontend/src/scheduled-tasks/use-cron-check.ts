import { useEffect, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import type { CronAnswer } from '#shared/plans/scheduled-tasks.js';
import { TASKS_PATH } from './use-scheduled-tasks.js';

/** What the server makes of a schedule; the last answer stays until the next is there. */
export function useCronCheck(schedule: string): { isValid: boolean; text: string } {
  const [answer, setAnswer] = useState<CronAnswer>({ valid: true, description: '' });
  useEffect(() => {
    let isCurrent = true;
    sendJson<CronAnswer>('POST', `${TASKS_PATH}/validate-cron`, { schedule })
      .then((checked) => isCurrent && setAnswer(checked))
      // Saving tells it, too.
      .catch(() => {});
    return () => {
      isCurrent = false;
    };
  }, [schedule]);
  return answer.valid
    ? { isValid: true, text: answer.description }
    : { isValid: false, text: answer.error || 'invalid' };
}
