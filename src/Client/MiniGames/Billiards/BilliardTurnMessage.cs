namespace Client;

/// <summary>A banner over the billiards table. It says whose turn it is, or how many shots in a row were successful.</summary>
public sealed class BilliardTurnMessage : Component
{
    public Sprite? YourTurnSpr;
    public Sprite? OtherTurnSpr;

    /// <summary>Pictures of the digits, starting with 0.</summary>
    public Sprite[] NumbersSpr = [];
    public Image turnImg;
    public Image comboCountImg;
    public SceneObject turnMessageGo;
    public SceneObject comboMessageGo;
    public SceneObject comboEffectGo;
    public bool DestroyOnAnimEnd = true;

    public void Show(bool isYourTurn, bool isCombo, int comboCount)
    {
        turnMessageGo.IsActive = !isCombo;
        comboMessageGo.IsActive = isCombo;
        comboEffectGo.IsActive = isCombo && comboCount is 3 or 5;
        turnImg.Sprite = isYourTurn ? YourTurnSpr : OtherTurnSpr;
        turnImg.SetNativeSize();
        comboCountImg.Object.IsActive = comboCount >= 2 && NumbersSpr.Length > 0;
        if (comboCount < 2 || NumbersSpr.Length == 0) return;
        comboCountImg.Sprite = NumbersSpr[Math.Clamp(comboCount, 0, NumbersSpr.Length - 1)];
        comboCountImg.SetNativeSize();
    }

    public void OnAnimationEnd()
    {
        if (DestroyOnAnimEnd) Object.Destroy();
        else Object.IsActive = false;
    }
}
