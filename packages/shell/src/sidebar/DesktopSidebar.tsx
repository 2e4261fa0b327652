/*
 * Draws the desktop sidebar from its props: a search field, a tile for each primary route and a
 * section of settings rows. The current screen, the counts, the query and the collapsed state
 * belong to the parent. Navigation, typing and collapsing go back to it through callbacks, and the
 * new look arrives with the next props. The platforms and support rows differ: they open something
 * outside the application and leave the current screen as it is. Enter in the search field is
 * passed on as an app event.
 */
import type { DownloadTask } from '@qelvo/bridge';
import type { Translator } from '@qelvo/i18n';
import type { AppRouteType, ScreenName } from '../contracts';
import { sendAppEvent } from '../events';
import { appLogo } from '../icons/artwork';
import type { IconName } from '../icons/shapes';
import { TvIcon } from '../icons/TvIcon';
import { openExternalUrl } from './externalUrls';
import { desktopPrimaryRoutes, type SidebarCounts } from './primaryRoutes';
import { SidebarTile } from './SidebarTile';
import { openDesktopSupportEmail } from './supportMail';

interface DesktopSidebarProps {
  readonly activeScreen: ScreenName;
  /**
   * Used by the tiles whose route has a `countKey`. The downloads tile shows the length of
   * `downloads` instead.
   */
  readonly counts: SidebarCounts;
  /** All downloads and recordings, the running ones first. */
  readonly downloads?: readonly DownloadTask[];
  readonly searchQuery: string;
  /**
   * Switches a class name and `aria-expanded` only. The same elements are rendered in both states,
   * so what a collapsed sidebar hides is up to the stylesheet.
   */
  readonly collapsed: boolean;
  readonly t: Translator;
  readonly onNavigate: (route: AppRouteType) => void;
  readonly onSearchQueryChange: (text: string) => void;
  readonly onToggleCollapsed: () => void;
}

export function DesktopSidebar(props: DesktopSidebarProps) {
  const { activeScreen, counts, downloads = [], collapsed, t, onNavigate } = props;
  // At most one task reaches the downloads tile: the first in list order that is recording or
  // downloading. Tasks in other states still add to the tile's number, so one running and three
  // finished tasks give 4, together with the progress of the running one.
  const activeTask = downloads.find(({ status }) => status === 'recording' || status === 'downloading');
  const categories = t('tv.browse.categories');
  const searchLabel = t('tv.shell.search.placeholder.global');
  // Runs when the field gets the focus and on each change of its text. The check prevents a new
  // navigation for every typed letter while the search screen is already open.
  const showSearch = () => {
    if (activeScreen !== 'search') onNavigate('search');
  };

  return (
    <nav className={collapsed ? 'desktop-sidebar desktop-sidebar--collapsed' : 'desktop-sidebar'}>
      <div className="desktop-sidebar__brand-row">
        <button
          type="button"
          className="desktop-sidebar__brand"
          aria-label={t('tv.shell.sidebar.category.history')}
          onClick={() => onNavigate('history')}
        >
          <img src={appLogo} alt="Qelvo" />
        </button>
        <button
          type="button"
          className="desktop-sidebar__collapse"
          title={categories}
          aria-label={categories}
          aria-expanded={!collapsed}
          onClick={() => props.onToggleCollapsed()}
        >
          <TvIcon name="arrow-left" />
        </button>
      </div>
      <label className="desktop-sidebar__search">
        <TvIcon name="search" />
        <input
          type="search"
          placeholder={searchLabel}
          aria-label={searchLabel}
          value={props.searchQuery}
          data-sn-down='[data-sidebar-id="history"]'
          onFocus={showSearch}
          onChange={(event) => {
            props.onSearchQueryChange(event.target.value);
            // The field can keep the focus while another screen is opened. No focus event follows
            // then, so typing has to bring back the search screen as well.
            showSearch();
          }}
          onKeyDown={(event) => {
            // The results are already shown, so Enter only moves the focus to them.
            if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
            // Without this, the same key press would also open the card that gets the focus.
            event.preventDefault();
            // Not reached while an input method is composing text, because Enter then confirms the
            // composed word and the focus has to stay in the field.
            sendAppEvent('qelvo:focus-browse-content');
          }}
        />
      </label>
      <section className="desktop-sidebar__tiles" aria-label={categories}>
        {desktopPrimaryRoutes.map((route) => (
          <SidebarTile
            key={route.id}
            route={route}
            label={t(route.labelKey)}
            count={route.countKey ? counts[route.countKey] : downloads.length}
            isActive={activeScreen === route.id}
            activeTask={route.id === 'downloads' ? activeTask : undefined}
            onClick={() => onNavigate(route.id)}
          />
        ))}
      </section>
      <div className="desktop-sidebar__section">
        <h2>{t('tv.sidebar.section.settings')}</h2>
        <SidebarRow
          id="providers"
          icon="providers"
          label={t('tv.shell.sidebar.tools.iptvProviders')}
          isActive={activeScreen === 'providers'}
          onClick={() => onNavigate('providers')}
        />
        <SidebarRow
          id="settings"
          icon="settings"
          label={t('tv.shell.sidebar.tools.globalSettings')}
          isActive={activeScreen === 'settings'}
          onClick={() => onNavigate('settings')}
        />
        <SidebarRow
          id="platforms"
          icon="live"
          label={t('tv.shell.settings.action.platforms.title')}
          isExternal
          onClick={() => openExternalUrl(t('tv.shell.settings.action.platforms.url'))}
        />
        <SidebarRow
          id="support"
          icon="mail"
          label={t('tv.shell.settings.action.support.title')}
          isExternal
          onClick={() => void openDesktopSupportEmail()}
        />
      </div>
    </nav>
  );
}

interface SidebarRowProps {
  /**
   * Becomes `data-sidebar-id`, the attribute that the tiles fill with their route id. It must
   * differ from those ids, or a selector such as the search field's `data-sn-down` could match two
   * buttons.
   */
  readonly id: string;
  readonly icon: IconName;
  readonly label: string;
  /**
   * Left out by the external rows: they stand for no screen, so they are never highlighted and get
   * no `aria-current`.
   */
  readonly isActive?: boolean;
  /** True if the row opens something outside the application. */
  readonly isExternal?: boolean;
  readonly onClick: () => void;
}

/**
 * The label is also the button's title, so it can still be read as a tooltip if the text itself is
 * hidden.
 */
function SidebarRow({ id, icon, label, isActive, isExternal, onClick }: SidebarRowProps) {
  return (
    <button
      type="button"
      className={isActive ? 'desktop-sidebar__row is-active' : 'desktop-sidebar__row'}
      data-sidebar-id={id}
      title={label}
      aria-current={isActive ? 'page' : undefined}
      onClick={onClick}
    >
      <span className="desktop-sidebar__row-icon">
        <TvIcon name={icon} />
      </span>
      <span className="desktop-sidebar__row-label">{label}</span>
      {isExternal && (
        <span className="desktop-sidebar__external-mark" aria-hidden="true">
          ↗
        </span>
      )}
    </button>
  );
}
