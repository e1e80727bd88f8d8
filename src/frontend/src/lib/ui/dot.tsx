import { classNames } from './class-names.js';

const TONES = {
  neutral: 'bg-line-strong',
  good: 'bg-good',
  bad: 'bg-bad',
  info: 'bg-info',
  sun: 'bg-sun',
};

/** A state in one spot of colour. The words beside it must tell the state too. */
export function Dot({ tone }: { tone: keyof typeof TONES }) {
  return (
    <span aria-hidden className={classNames('inline-block size-2 shrink-0 rounded-full', TONES[tone])} />
  );
}
