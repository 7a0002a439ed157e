namespace Client;

/// <summary>Colours the background of a seat in the billiards lobby by team.</summary>
public sealed class UIBilliardPlayerBg : Component
{
    private static readonly Color red = new(1, 0.87f, 0.87f);
    private static readonly Color blue = new(0.82f, 0.93f, 1.1f);

    public void SetTeamColor(bool isRed) => Get<Image>()?.Color = isRed ? red : blue;
}
