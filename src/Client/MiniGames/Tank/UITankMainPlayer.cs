namespace Client;

/// <summary>Shows a player's tank, and how many lives the player has left.</summary>
public sealed class UITankMainPlayer : Component
{
    public Image? _PlayerIcon;
    public Text? _LifeTxt;

    public void SetData(string path, int lifeNum)
    {
        SetPlayerIcon(ResourceManager.Instance.LoadSprite(path));
        SetLiftTxt(lifeNum);
    }

    public void SetPlayerIcon(Sprite? sprite) => _PlayerIcon?.Sprite = sprite;

    public void SetLiftTxt(int lifeNum) => _LifeTxt?.Value = $"X{lifeNum}";
}
