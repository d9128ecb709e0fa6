package com.zerlin.wallet;

import android.content.ActivityNotFoundException;
import android.content.Intent;
import android.net.Uri;
import android.provider.Settings;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Opens two pages of the phone's settings. */
@CapacitorPlugin(name = "PhoneSettings")
public class PhoneSettingsPlugin extends Plugin {

    /** The app's own page, with its permissions. */
    @PluginMethod
    public void openApp(PluginCall call) {
        Uri app = Uri.parse("package:" + getContext().getPackageName());
        open(call, new Intent(Settings.ACTION_APPLICATION_DETAILS_SETTINGS, app));
    }

    /** The page where the user can set a screen lock. */
    @PluginMethod
    public void openSecurity(PluginCall call) {
        open(call, new Intent(Settings.ACTION_SECURITY_SETTINGS));
    }

    private void open(PluginCall call, Intent page) {
        try {
            getActivity().startActivity(page);
            call.resolve();
        } catch (ActivityNotFoundException error) {
            call.reject("The phone has no such page of settings", error);
        }
    }
}
