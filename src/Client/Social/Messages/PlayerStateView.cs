using PlayerState = Client.SocialSessionDataManager.PlayerState;

namespace Client;

/// <summary>Shows whether a friend is online.</summary>
public sealed class PlayerStateView : Component
{
    /// <summary>A symbol for each state except None, in the order of the enum.</summary>
    public SceneObject[] stateObjs;
    public Text stateText;

    public void Show(PlayerState state)
    {
        for (var i = 0; i < stateObjs.Length; i++) stateObjs[i].IsActive = i == (int)state - 1;
        stateText.Value = state switch
        {
            PlayerState.AppOnLine => "在线",
            PlayerState.VMOnLine => "星屿游苑在线",
            PlayerState.OffLine => "不在这座乐园",
            PlayerState.Outside => "在门外",
            _ => "",
        };
    }
}
