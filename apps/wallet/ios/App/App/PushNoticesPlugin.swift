import Batch
import Capacitor
import Foundation

/// Registers the iPhone with the push service, whose SDK then shows the notices by itself.
@objc(PushNoticesPlugin)
public class PushNoticesPlugin: CAPPlugin, CAPBridgedPlugin {
    public let identifier = "PushNoticesPlugin"
    public let jsName = "PushNotices"
    public let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "start", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "setUser", returnType: CAPPluginReturnPromise)
    ]

    /// The SDK starts once per process, which can outlive the view and this plugin.
    private static var started = false

    @objc func start(_ call: CAPPluginCall) {
        let apiKey = call.getString("apiKey", "")
        DispatchQueue.main.async {
            if !Self.started {
                Self.started = true
                BatchSDK.start(withAPIKey: apiKey)
                BatchPush.refreshToken()
            }
            BatchPush.requestNotificationAuthorization()
            call.resolve()
        }
    }

    @objc func setUser(_ call: CAPPluginCall) {
        let id = call.getString("id", "")
        DispatchQueue.main.async {
            BatchProfile.identify(id)
            call.resolve()
        }
    }
}
