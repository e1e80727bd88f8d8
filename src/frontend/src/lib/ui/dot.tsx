import { classNames } from '../class-names.js';

const TONES = {
  neutral: 'bg-line-strong',
  good: 'bg-good',
  bad: 'bg-bad',
  info: 'bg-info',
  sun: 'bg-sun',
};

/** A state in one spot of colour. Without a label, the words beside it must tell the state too. */
export function Dot({ tone, label }: { tone: keyof typeof TONES; label?: string }) {
  return (
    <span
      {...(label ? { role: 'img', 'aria-label': label, title: label } : { 'aria-hidden': true })}
      className={classNames('inline-block size-2 shrink-0 rounded-full', TONES[tone])}
    />
  );
}
