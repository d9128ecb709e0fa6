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

    static func startSDK(apiKey: String) {
        if started || apiKey.isEmpty { return }
        started = true
        BatchSDK.start(withAPIKey: apiKey)
    }

    @objc func start(_ call: CAPPluginCall) {
        let apiKey = call.getString("apiKey", "")
        DispatchQueue.main.async {
            Self.startSDK(apiKey: apiKey) // if the project was built without the key
            BatchPush.refreshToken()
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
