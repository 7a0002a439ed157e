namespace Client;

/// <summary>Shows a player's tank, and how many lives the player has left.</summary>
public sealed class UITankMainPlayer : Component
{
    public Image? _PlayerIcon;
    public Text? _LifeTxt;

    public void SetData(string tankIconPath, int lifeCount)
    {
        SetPlayerIcon(ResourceManager.Instance.LoadSprite(tankIconPath));
        SetLiftTxt(lifeCount);
    }

    public void SetPlayerIcon(Sprite? sprite) => _PlayerIcon?.Sprite = sprite;

    public void SetLiftTxt(int lifeCount) => _LifeTxt?.Value = $"X{lifeCount}";
}
