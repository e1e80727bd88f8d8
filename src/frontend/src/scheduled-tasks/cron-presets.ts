/** Schedules that many will want, as five cron fields in local time. */
export const CRON_PRESETS = [
  { label: 'Daily at 6:00am', cron: '0 6 * * *' },
  { label: 'Daily at 9:00am', cron: '0 9 * * *' },
  { label: 'Daily at 7:00pm', cron: '0 19 * * *' },
  { label: 'Weekdays at 8:00am', cron: '0 8 * * 1-5' },
  { label: 'Every hour', cron: '0 * * * *' },
  { label: 'Every 15 minutes', cron: '*/15 * * * *' },
  { label: 'Every 5 minutes', cron: '*/5 * * * *' },
] as const;
