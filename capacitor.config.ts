import { dependencies, oldest } from './package.json'

export default {
  appId: 'com.vantrelo.app',
  appName: 'Vantrelo',
  webDir: 'dist',
  // Capacitor's log would show the app's requests, including passwords.
  loggingBehavior: 'none',
  // A web view that is too old shows this page instead of the app.
  server: { errorPath: 'old.html' },
  android: {
    minWebViewVersion: Number(oldest.webView),
    // Without this, Android stops reporting the position after five minutes in the background.
    useLegacyBridge: true,
  },
  // The app reads NFC tags on Android only; on iPhones, the plugin would need a usage description.
  ios: { includePlugins: Object.keys(dependencies).filter(name => !name.endsWith('-nfc')) },
  plugins: {
    // The company's server refuses browser requests from other origins, so the phone sends them natively.
    CapacitorHttp: { enabled: true },
    LocalNotifications: { smallIcon: 'ic_notice', iconColor: '#4571FF' },
    // The app is always light, and its styles leave room for the system bars.
    SystemBars: { style: 'LIGHT', insetsHandling: 'native', initialViewportFitValueHint: 'cover' },
  },
}
