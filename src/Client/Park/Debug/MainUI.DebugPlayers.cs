namespace Client;

/// <summary>Trying what a duel does to its losers, and seeing oneself as the server does.</summary>
public sealed partial class MainUI
{
    private static readonly int[] punishAvatarIDs = [900001, 900002, 900003, 900004, 900005];

    private int punishAvatarIndex;

    /// <summary>Turns the player into the next of the things that losers become, or back.</summary>
    public void DebugChangeSelfDuelPunishState()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        SwitchPunishment(self);
        if (self.IsInDuelPunish) punishAvatarIndex = (punishAvatarIndex + 1) % punishAvatarIDs.Length;
    }

    public void DebugChangeOtherDuelPunishState()
    {
        foreach (var player in GameManager.Instance.OtherPlayers.Values) SwitchPunishment(player);
    }

    /// <summary>Shows where the server sees the player, or hides it.</summary>
    public void OnSwitchDebugSelf() => GameManager.Instance.ToggleDebugSelf();

    private void SwitchPunishment(Player player)
    {
        player.IsInDuelPunish = !player.IsInDuelPunish;
        if (player.IsInDuelPunish) player.SetDuelPunishAvatar(punishAvatarIDs[punishAvatarIndex]);
        else player.SetAvatar(player.avatarID, true);
    }
}
