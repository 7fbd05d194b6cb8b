import { dependencies, oldest } from './package.json'

export default {
  appId: 'com.vantrelo.app',
  appName: 'Vantrelo',
  webDir: 'dist',
  // Capacitor's log would show what the app sends, passwords too.
  loggingBehavior: 'none',
  // An older web view shows this page instead of the app.
  server: { errorPath: 'old.html' },
  android: {
    minWebViewVersion: Number(oldest.webView),
    // Without it Android ends the reports of the position after five minutes in the background.
    useLegacyBridge: true,
  },
  // iPhones read no tags here: with the plugin they would have to be told why the app wants to.
  ios: { includePlugins: Object.keys(dependencies).filter(name => !name.endsWith('-nfc')) },
  plugins: {
    // The company's server answers no browser of another origin, so the phone itself sends the app's requests.
    CapacitorHttp: { enabled: true },
    LocalNotifications: { smallIcon: 'ic_notice', iconColor: '#4571FF' },
    // The app is light, whatever the phone's own colours, and leaves room for the bars itself.
    SystemBars: { style: 'LIGHT', insetsHandling: 'native', initialViewportFitValueHint: 'cover' },
  },
}
