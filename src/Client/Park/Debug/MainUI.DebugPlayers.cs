namespace Client;

/// <summary>Debug commands that transform players as if they had lost a duel, or show where the server sees the player.</summary>
public sealed partial class MainUI
{
    private static readonly int[] punishAvatarIDs = [900001, 900002, 900003, 900004, 900005];

    private int punishAvatarIndex;

    /// <summary>Transforms the player as if they had lost a duel, or restores their avatar.</summary>
    public void DebugChangeSelfDuelPunishState()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        ToggleTransformation(self);
        if (self.IsInDuelPunish) punishAvatarIndex = (punishAvatarIndex + 1) % punishAvatarIDs.Length;
    }

    public void DebugChangeOtherDuelPunishState()
    {
        foreach (var player in GameManager.Instance.OtherPlayers.Values) ToggleTransformation(player);
    }

    /// <summary>Shows or hides a copy of the player's character at the position that the server knows.</summary>
    public void OnSwitchDebugSelf() => GameManager.Instance.ToggleDebugCopyOfPlayer();

    private void ToggleTransformation(Player player)
    {
        player.IsInDuelPunish = !player.IsInDuelPunish;
        if (player.IsInDuelPunish) player.SetDuelPunishAvatar(punishAvatarIDs[punishAvatarIndex]);
        else player.SetAvatar(player.avatarID, true);
    }
}
