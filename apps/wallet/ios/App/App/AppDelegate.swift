import UIKit
import Batch
import BranchSDK
import Capacitor

class AppDelegate: NSObject, UIApplicationDelegate {
    func application(_ application: UIApplication, didFinishLaunchingWithOptions launchOptions: [UIApplication.LaunchOptionsKey: Any]?) -> Bool {
        Branch.getInstance().initSession(launchOptions: launchOptions)
        // By itself the push SDK hooks into the app's delegate, which is SwiftUI's and not this one.
        BatchPush.disableAutomaticIntegration()
        BatchUNUserNotificationCenterDelegate.registerAsDelegate()
        // It forgets a tap on a notice that comes before its start.
        PushNoticesPlugin.startSDK(apiKey: Bundle.main.object(forInfoDictionaryKey: "push_key") as? String ?? "")
        return true
    }

    func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        BatchPush.handleDeviceToken(deviceToken)
    }

    func application(
        _ application: UIApplication,
        configurationForConnecting connectingSceneSession: UISceneSession,
        options: UIScene.ConnectionOptions
    ) -> UISceneConfiguration {
        let configuration = UISceneConfiguration(name: nil, sessionRole: connectingSceneSession.role)
        configuration.delegateClass = SceneDelegate.self
        return configuration
    }

    func application(
        _ application: UIApplication,
        supportedInterfaceOrientationsFor window: UIWindow?
    ) -> UIInterfaceOrientationMask {
        ApplicationDelegateProxy.shared.application(application, supportedInterfaceOrientationsFor: window)
    }
}
