import { loadReleaseLogText, useAppStore } from '../../../app';
import { appSettings, openExternalLink } from '../../../core';
import { openDialog } from '../../shared/open-dialog';
import ReleaseLogDialog from './ReleaseLogDialog.vue';

/** Shows the release log. When the user closes it, this version's log counts as seen. */
export async function showReleaseLog(): Promise<void> {
  const { swVersion, acknowledgeLatestReleaseLog } = useAppStore();
  openDialog(ReleaseLogDialog, {
    isNewVersion: true,
    appName: appSettings.appTitle,
    swVersion,
    markdownText: await loadReleaseLogText(),
    onSupportLinkClicked: () => openExternalLink(appSettings.supportCenterUrl),
  })?.onDismiss(acknowledgeLatestReleaseLog);
}
