using PlayerState = Client.SocialSessionDataManager.PlayerState;

namespace Client;

/// <summary>Says whether somebody is here.</summary>
public sealed class PlayerStateView : Component
{
    /// <summary>One mark for each state, in their order.</summary>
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
