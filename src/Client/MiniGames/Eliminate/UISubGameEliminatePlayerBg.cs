namespace Client;

/// <summary>Shows the colour of a player's team behind their seat.</summary>
public sealed class UISubGameEliminatePlayerBg : Component
{
    public SceneObject _BlueBgObj;
    public SceneObject _RedBgObj;

    public void Show(bool isBlue)
    {
        ShowBlueBgObj(isBlue);
        ShowRedBg(!isBlue);
    }

    public void ShowBlueBgObj(bool isShow) => _BlueBgObj.IsActive = isShow;

    public void ShowRedBg(bool isShow) => _RedBgObj.IsActive = isShow;
}
