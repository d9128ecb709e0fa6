package com.zerlin.wallet;

import android.content.Context;
import android.content.SharedPreferences;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/**
 * The preferences plugin ignores a full disk too, so the next start would find older values. This plugin writes the
 * file synchronously and reports a failure.
 */
@CapacitorPlugin(name = "PreferencesOnDisk")
public class PreferencesOnDiskPlugin extends Plugin {

    private static final String FILE = "CapacitorStorage";

    @PluginMethod
    public void save(PluginCall call) {
        SharedPreferences preferences = getContext().getSharedPreferences(FILE, Context.MODE_PRIVATE);
        // An empty commit still flushes pending writes to disk.
        if (preferences.edit().commit()) {
            call.resolve();
        } else {
            call.reject("The phone has no room for it");
        }
    }
}
