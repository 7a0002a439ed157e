/*
 * Fades in a tank's icon, then counts its number and points up from zero. OnCreate blanks the
 * texts and picks the icon from the tank type, and Show stores the final values before Begin draws
 * the first frame. The base class calls Draw until Length has passed.
 */
using DefProto;

namespace Client;

/// <summary>Shows how many tanks of one type a player has destroyed, or how many of their own are left, and the points for them.</summary>
public sealed class UITankSettleTankItem : UITankSettleStep
{
    public Text tnum;
    public Text tscore;
    public Image image;
    public float animTime1 = 0.3f;
    public float animTime2 = 1;

    private int num;
    private int score;

    [NotASetting]
    public TankBattle.Types.Tank? tank { get; set; }

    private protected override float Length => animTime1 + animTime2;

    public void Show(Action onFinished, int score, int tankCount)
    {
        (this.score, this.num) = (score, tankCount);
        Begin(onFinished);
    }

    protected override void OnCreate()
    {
        SetOpacity(0, image);
        tnum.Value = tscore.Value = "";
        image.Object.IsActive = tank is not null;
        if (tank is { } shown && SubGameTankBattle.GetTankConfig(shown)?.Icon is { } icon) Util.LoadAndSetImageSprite(image, icon);
    }

    private protected override void Draw(float elapsedSeconds)
    {
        SetOpacity(elapsedSeconds / animTime1, image);
        // With the default times, 0.8 seconds gives (0.8 - 0.3) / 1 = 0.5, so 5 tanks show as x2.
        // The last frame uses exactly 1, because a rounding error would let the cast cut the final
        // number by one.
        var share = elapsedSeconds >= Length ? 1 : (elapsedSeconds - animTime1) / animTime2;
        if (share < 0) return;
        tnum.Value = $"x{(int)(num * share)}";
        tscore.Value = $"{(int)(score * share)}分";
    }
}
