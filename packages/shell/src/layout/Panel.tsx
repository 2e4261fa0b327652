import type { ReactNode } from 'react';

interface PanelProps {
  readonly eyebrow?: string;
  readonly title: string;
  readonly children?: ReactNode;
}

export function Panel({ eyebrow, title, children }: PanelProps) {
  return (
    <section className="tv-panel">
      {eyebrow && <p className="tv-panel__eyebrow">{eyebrow}</p>}
      <h2 className="tv-panel__title">{title}</h2>
      <div className="tv-panel__body">{children}</div>
    </section>
  );
}
