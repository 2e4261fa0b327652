import type { ReactNode } from 'react';

interface PillProps {
  readonly tone?: 'accent' | 'muted';
  readonly children: ReactNode;
}

export const Pill = ({ tone = 'muted', children }: PillProps) => (
  <span className={tone === 'accent' ? 'tv-pill tv-pill--accent' : 'tv-pill'}>{children}</span>
);
