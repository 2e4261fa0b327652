import type { ReactNode } from 'react';

interface Definition {
  readonly label: string;
  readonly value: ReactNode;
}

export function DefinitionList({ items }: { readonly items: readonly Definition[] }) {
  return (
    <dl className="tv-definition-list">
      {items.map(({ label, value }) => (
        <div key={label} className="tv-definition-list__row">
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
