import type { ReactNode } from 'react';
import { shellClass } from '../contracts';

interface TvShellLayoutProps {
  readonly className?: string;
  readonly presentation?: 'desktop' | 'tv';
  readonly sidebarExpanded?: boolean;
  /** Hides the header and, unless `presentation` is "desktop", also the sidebar. */
  readonly isFullScreen?: boolean;
  readonly sidebar?: ReactNode;
  readonly header?: ReactNode;
  readonly belowMain?: ReactNode;
  readonly children?: ReactNode;
}

/** The frame of the interface: the sidebar, and beside it the header above the content. */
export function TvShellLayout(props: TvShellLayoutProps) {
  const { presentation, isFullScreen, header, belowMain } = props;
  const isDesktop = presentation === 'desktop';
  const classes = [
    shellClass.root,
    isDesktop && shellClass.desktop,
    props.sidebarExpanded ? 'tv-shell--sidebar-expanded' : 'tv-shell--sidebar-collapsed',
    isFullScreen && 'tv-shell--full-screen',
    props.className,
  ];
  return (
    <div className={classes.filter(Boolean).join(' ')}>
      <div className="tv-shell__dynamic-backdrop-overlay" />
      {(isDesktop || !isFullScreen) && <div className={shellClass.sidebar}>{props.sidebar}</div>}
      <main className="tv-shell__main">
        {header && !isFullScreen && <div className={shellClass.header}>{header}</div>}
        <section className={shellClass.content}>{props.children}</section>
      </main>
      {belowMain && <div className="tv-shell__below-main">{belowMain}</div>}
    </div>
  );
}
