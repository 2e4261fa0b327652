import type { ReactNode } from 'react';

interface PillProps {
  readonly tone?: 'accent' | 'muted';
  readonly children: ReactNode;
}

/** A small label: gold for what is on or chosen, else grey. */
export const Pill = ({ tone = 'muted', children }: PillProps) => (
  <span className={tone === 'accent' ? 'tv-pill tv-pill--accent' : 'tv-pill'}>{children}</span>
);
